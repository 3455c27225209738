/**
 * Builds a constant questionnaire page once, when the module loads: the table of questions becomes
 * groups of radio buttons inside a form. Submitting stays in the browser, which swaps the form for
 * a line of thanks.
 */
const questions = [
  ['孩子喜欢今天的体验课吗？', ['非常喜欢', '喜欢', '一般']],
  ['老师讲得清楚吗？', ['很清楚', '大部分清楚', '听不太懂']],
  ['还想继续学习编程吗？', ['想', '再考虑一下', '不想']],
] as const

/**
 * The index gives each group its own name, q0 to q2, so a choice in one leaves the others alone,
 * while the legends count from 1.
 */
const fields = questions.map(
  ([question, options], index) =>
    `<fieldset><legend>${index + 1}. ${question}</legend>${options
      .map(option => `<label><input type="radio" name="q${index}" required> ${option}</label>`)
      .join('')}</fieldset>`,
)

/** Stands for the outside service with the questions about a trial lesson. It keeps no answers. */
export const surveyPage = `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8" />
<title>体验课调查问卷</title>
<style>
  body { max-width: 640px; margin: 0 auto; padding: 24px; color: #2b3a55;
    font: 17px/1.8 "Microsoft YaHei", "PingFang SC", "Noto Sans CJK SC", sans-serif; }
  fieldset { margin: 0 0 18px; padding: 12px 20px; border: 2px solid #dde7f2; border-radius: 14px; }
  legend { padding: 0 6px; font-weight: 700; }
  label { display: inline-block; margin-right: 28px; }
  button { padding: 10px 48px; border: 0; border-radius: 24px; background: #ffa640; color: #fff; font: inherit; }
  p { margin-top: 30vh; font-size: 24px; text-align: center; }
</style>
<form onsubmit="event.preventDefault(); document.body.innerHTML = '<p>谢谢您的回答！</p>'">
${fields.join('\n')}
<button>提交</button>
</form>
</html>
`
