/** The exercise of an interactive lesson. The review puts `tavomi` into its window, by which it steers the video. */
export const exercisePage = `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8" />
<title>太空大冒险</title>
<style>
  html, body { height: 100%; margin: 0; overflow: hidden; }
  body {
    display: flex; flex-direction: column; align-items: center; justify-content: center; gap: 44px;
    background: radial-gradient(circle at 50% 120%, #5b6ee8, #1b1f52 70%);
    color: #fff; font: 700 34px "Microsoft YaHei", "PingFang SC", "Noto Sans CJK SC", sans-serif; text-align: center;
  }
  svg { width: 210px; }
  p { margin: 0; }
  div { display: flex; gap: 30px; }
  button {
    min-width: 190px; padding: 18px 34px; border: 0; border-radius: 40px;
    background: linear-gradient(#ffb44d, #ff9326); color: #5a2a00;
    font: inherit; font-size: 28px; cursor: pointer;
  }
  button:hover { filter: brightness(1.08); }
</style>
<svg viewBox="-60 -60 120 130">
  <path d="M0-56c24 18 28 46 20 78h-40c-8-32-4-60 20-78z" fill="#fff" /><circle cy="-10" r="11" fill="#4c7dff" />
  <path d="M-21 4l-18 28 18-7zM21 4l18 28-18-7z" fill="#ff7a5c" /><path d="M-10 24h20L0 60z" fill="#ffc24a" />
</svg>
<p id="text"></p>
<div id="answers"></div>
<script>
  const { ZuzarUdoz: video, AudioPlayer: sounds } = tavomi
  const levels = [
    { text: '飞船要往上飞，该增加哪个坐标呢？', right: 'y 坐标', wrong: 'x 坐标' },
    { text: '陨石从天上落下来，它的 y 坐标怎么变？', right: '越来越小', wrong: '越来越大' },
  ]
  function show(text, buttons) {
    document.getElementById('text').textContent = text
    document.getElementById('answers').replaceChildren(
      ...buttons.map(([label, press]) => {
        const button = document.createElement('button')
        button.textContent = label
        button.onclick = () => {
          sounds.play('tap.wav')
          press()
        }
        return button
      }),
    )
  }
  function ask(level) {
    const { text, right, wrong } = levels[level]
    const next = level + 1 < levels.length
    show(text, [
      [wrong, () => video.playSlice(2, 3, 8)],
      [right, () => show('答对啦！你真棒！', next ? [['下一题', () => ask(level + 1)]] : [['再看一遍', again]])],
    ])
  }
  function again() {
    ask(0)
    video.setCourseware({ level: 1 })
  }
  video.JumpLevel = ask
  ask(0)
</script>
</html>
`
