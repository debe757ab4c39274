const INTERVAL_MS = 100;
const SAMPLES = 2048;

/** Reports the microphone's volume from 0 to 1, ten times per second. Returns a function that ends the reports. */
export function startMicLevelMeter(
  context: AudioContext,
  microphone: AudioNode,
  onLevel: (level: number) => void,
): () => void {
  const analyser = context.createAnalyser();
  analyser.fftSize = SAMPLES;
  microphone.connect(analyser);
  const samples = new Float32Array(analyser.fftSize);
  const timer = setInterval(() => {
    analyser.getFloatTimeDomainData(samples);
    const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
    onLevel(Math.min(1, Math.sqrt(power)));
  }, INTERVAL_MS);
  return () => {
    clearInterval(timer);
    microphone.disconnect(analyser);
  };
}
