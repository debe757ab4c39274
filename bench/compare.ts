/**
 * Measured values of a task and of its `floor`: a simple version of the same task, which shows what this machine can do
 * at best.
 */
export interface Figure {
  name: string;
  /** With "/s" in the unit, higher values are better. Otherwise lower ones are. */
  unit: string;
  floorName: string;
  samples: number[];
  floorSamples: number[];
}

export interface Comparison extends Pick<Figure, 'name' | 'unit' | 'floorName'> {
  measure: () => number | Promise<number>;
  measureFloor: () => number | Promise<number>;
}

export const medianOf = (samples: readonly number[]): number =>
  samples.toSorted((one, other) => one - other)[samples.length >> 1] ?? Number.NaN;

/** Rounds to three digits. */
const written = (value: number, unit: string) =>
  `${(value < 100 ? Number(value.toPrecision(3)) : Math.round(value)).toLocaleString('en')} ${unit}`;

/** Returns the medians and their ratio, for example "open a note: 12 ms; as ready HTML: 4 ms; 3 times". */
export function lineOf({ name, unit, floorName, samples, floorSamples }: Figure): string {
  const value = medianOf(samples);
  const floor = medianOf(floorSamples);
  const ratio = unit.includes('/s') ? floor / value : value / floor;
  return `${name}: ${written(value, unit)}; ${floorName}: ${written(floor, unit)}; ${written(ratio, 'times')}`;
}

/**
 * Measures each task and its floor right after each other, so that other programs on the computer slow down both. The
 * first round is a warm-up and is not counted.
 */
export async function compare(comparisons: readonly Comparison[], rounds: number): Promise<string[]> {
  const figures = comparisons.map((comparison) => ({ ...comparison, samples: [], floorSamples: [] }) as Figure);
  for (let round = 0; round <= rounds; round += 1) {
    for (const [index, { measure, measureFloor }] of comparisons.entries()) {
      const sample = await measure();
      const floorSample = await measureFloor();
      if (round === 0) continue;
      figures[index]?.samples.push(sample);
      figures[index]?.floorSamples.push(floorSample);
    }
  }
  return figures.map(lineOf);
}
