/** Measured values of a task and of its `floor`, a simpler version of the task for comparison. */
export interface Measurement {
  name: string;
  /** If the unit contains "/s", higher values are better. For all other units, lower values are better. */
  unit: string;
  floorName: string;
  samples: number[];
  floorSamples: number[];
}

export interface Comparison extends Pick<Measurement, 'name' | 'unit' | 'floorName'> {
  measure: () => number | Promise<number>;
  measureFloor: () => number | Promise<number>;
}

export const medianOf = (samples: readonly number[]): number =>
  samples.toSorted((one, other) => one - other)[samples.length >> 1] ?? Number.NaN;

/** Returns for example "12.3 ms". */
const written = (value: number, unit: string) =>
  `${(value < 100 ? Number(value.toPrecision(3)) : Math.round(value)).toLocaleString('en')} ${unit}`;

/**
 * Returns a line such as "open a note: 12 ms; as ready HTML: 4 ms; 3 times". The last number says how many times slower
 * the task is than its simpler version.
 */
export function formatMeasurement({ name, unit, floorName, samples, floorSamples }: Measurement): string {
  const value = medianOf(samples);
  const floor = medianOf(floorSamples);
  const ratio = unit.includes('/s') ? floor / value : value / floor;
  return `${name}: ${written(value, unit)}; ${floorName}: ${written(floor, unit)}; ${written(ratio, 'times')}`;
}

/**
 * Measures each task right before its simpler version, so that other programs on the computer slow down both. The first
 * round is a warm-up and is not counted.
 */
export async function compare(comparisons: readonly Comparison[], rounds: number): Promise<string[]> {
  const figures = comparisons.map((comparison) => ({ ...comparison, samples: [], floorSamples: [] }) as Measurement);
  for (let round = 0; round <= rounds; round += 1) {
    for (const [index, { measure, measureFloor }] of comparisons.entries()) {
      const sample = await measure();
      const floorSample = await measureFloor();
      if (round === 0) continue;
      figures[index]?.samples.push(sample);
      figures[index]?.floorSamples.push(floorSample);
    }
  }
  return figures.map(formatMeasurement);
}
