import icon from '../../common/icon.svg?raw'

/** Stands for the school's own first page, where whoever leaves a lesson in a browser arrives. */
export const frontPage = `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8" />
<meta name="viewport" content="width=device-width" />
<title>塔沃米优</title>
<link rel="icon" href="data:," />
<style>
  body { display: grid; min-height: 100vh; margin: 0; place-content: center; justify-items: center; gap: 20px;
    background: linear-gradient(#8ecbff, #e9f6ff); color: #2b3a55;
    font: 20px/1.6 "Microsoft YaHei", "PingFang SC", "Noto Sans CJK SC", sans-serif; }
  svg { width: 120px; height: 120px; }
  h1, p { margin: 0; }
  a { padding: 10px 40px; border-radius: 26px; background: #ffa640; color: #5a2a00; font-weight: 700; text-decoration: none; }
</style>
${icon}
<h1>塔沃米优</h1>
<p>和小星星一起学编程</p>
<a href="/scratch">开始创作</a>
</html>
`
