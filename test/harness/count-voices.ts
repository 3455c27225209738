/** Runs in a page: how many voices come out of it. The made-up microphones beep once a second. */
export async function countVoices(selector = 'audio'): Promise<number> {
  const context = new AudioContext()
  const meters = [...document.querySelectorAll<HTMLAudioElement>(selector)]
    .filter(({ srcObject, muted }) => !muted && (srcObject as MediaStream | null)?.getAudioTracks().length)
    .map(({ srcObject }) => {
      const meter = context.createAnalyser()
      // The longest window an analyser allows, about 0.68 seconds at 48 kHz, so readings 100 ms
      // apart overlap and no beep falls between them.
      meter.fftSize = 32_768
      context.createMediaStreamSource(srcObject as MediaStream).connect(meter)
      return { meter, loudest: 0 }
    })
  const samples = new Float32Array(32_768)
  const isHeard = ({ loudest }: { loudest: number }) => loudest > 0.01
  // At most 24 rounds, time for two beeps; without a matching element the condition fails at once
  // and the result is 0.
  for (let time = 0; time < 2400 && !meters.every(isHeard); time += 100) {
    await new Promise(done => setTimeout(done, 100))
    for (const entry of meters) {
      entry.meter.getFloatTimeDomainData(samples)
      // Keeps the peak of all rounds, since a beep heard early has left the window later.
      entry.loudest = samples.reduce((loudest, sample) => Math.max(loudest, Math.abs(sample)), entry.loudest)
    }
  }
  await context.close()
  return meters.filter(isHeard).length
}
