import { clamp } from '../../../common/clamp';

/**
 * Length of the filter on each side, counted in zero crossings of its curve. With a higher value, more of the highest
 * tones are preserved, but the filter takes more time.
 */
const CROSSINGS = 8;
/** Number of filter values between two samples. */
const PHASES = 256;

/**
 * Returns one half of a symmetric low-pass filter. The filter removes tones that are too high for the new sample rate,
 * because they would be heard as other tones.
 */
function lowPass(cutoff: number, reach: number): Float32Array {
  return Float32Array.from({ length: reach * PHASES + 1 }, (_, place) => {
    const distance = place / PHASES;
    const angle = Math.PI * cutoff * distance;
    const fading = 0.5 + 0.5 * Math.cos((Math.PI * distance) / reach);
    return cutoff * (angle === 0 ? 1 : Math.sin(angle) / angle) * fading;
  });
}

const toInteger = (sample: number): number => clamp(Math.round(sample * 32_767), -32_768, 32_767);

/**
 * Returns a function that converts blocks of audio to another sample rate, as 16-bit samples. Consecutive blocks join
 * without a click.
 */
export function createDownsampler(sourceRate: number, targetRate: number): (block: Float32Array) => Int16Array {
  if (sourceRate === targetRate) return (block) => Int16Array.from(block, toInteger);
  const step = sourceRate / targetRate;
  const cutoff = Math.min(1, 1 / step);
  const reach = Math.ceil(CROSSINGS / cutoff);
  const filter = lowPass(cutoff, reach);
  /** The end of the previous blocks, which is needed for the next samples. At first, it is silence. */
  let rest = new Float32Array(reach);
  let position = reach;

  function sampleAt(sound: Float32Array, at: number): number {
    let sum = 0;
    const last = Math.floor(at + reach);
    for (let place = Math.ceil(at - reach); place <= last; place++) {
      const weight = filter[Math.round(Math.abs(at - place) * PHASES)] ?? 0;
      sum += (sound[place] ?? 0) * weight;
    }
    return sum;
  }

  return (block) => {
    const sound = new Float32Array(rest.length + block.length);
    sound.set(rest);
    sound.set(block, rest.length);
    const count = Math.max(0, Math.ceil((sound.length - reach - position) / step));
    const samples = new Int16Array(count);
    for (let place = 0; place < count; place++) samples[place] = toInteger(sampleAt(sound, position + place * step));
    position += count * step;
    const done = Math.max(0, Math.floor(position) - reach);
    rest = sound.slice(done);
    position -= done;
    return samples;
  };
}
