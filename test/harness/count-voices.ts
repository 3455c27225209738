/** Runs in a page: how many voices come out of it. The made-up microphones beep once a second. */
export async function countVoices(selector = 'audio'): Promise<number> {
  const context = new AudioContext()
  const meters = [...document.querySelectorAll<HTMLAudioElement>(selector)]
    .filter(({ srcObject, muted }) => !muted && (srcObject as MediaStream | null)?.getAudioTracks().length)
    .map(({ srcObject }) => {
      const meter = context.createAnalyser()
      meter.fftSize = 32_768
      context.createMediaStreamSource(srcObject as MediaStream).connect(meter)
      return { meter, loudest: 0 }
    })
  const samples = new Float32Array(32_768)
  for (let look = 0; look < 8; look++) {
    await new Promise(done => setTimeout(done, 300))
    for (const entry of meters) {
      entry.meter.getFloatTimeDomainData(samples)
      entry.loudest = samples.reduce((loudest, sample) => Math.max(loudest, Math.abs(sample)), entry.loudest)
    }
  }
  await context.close()
  return meters.filter(({ loudest }) => loudest > 0.01).length
}
