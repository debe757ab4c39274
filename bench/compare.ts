/**
 * Samples of a measurement, and of a floor: the shortest possible time for the same task, measured at the same time.
 */
export interface Figure {
  name: string;
  /** For a unit with "/s", higher values are better. */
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

/** Returns "name: median; name of the floor: its median; ratio of the two". */
export function lineOf({ name, unit, floorName, samples, floorSamples }: Figure): string {
  const value = medianOf(samples);
  const floor = medianOf(floorSamples);
  const ratio = unit.includes('/s') ? floor / value : value / floor;
  return `${name}: ${written(value, unit)}; ${floorName}: ${written(floor, unit)}; ${written(ratio, 'times')}`;
}

/**
 * Measures each comparison and its floor right after each other, so that other load on the computer affects both. The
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
