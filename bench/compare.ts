/** Samples of one thing that is measured, and of the least that it could take: its floor, measured beside it. */
export interface Figure {
  name: string;
  /** A unit with "/s" counts what is done in a second: there, more is better. */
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

/** Two or three digits say enough. */
const written = (value: number, unit: string) =>
  `${(value < 100 ? Number(value.toPrecision(3)) : Math.round(value)).toLocaleString('en')} ${unit}`;

/** "name: figure; its floor: figure; how many times the floor's time" */
export function lineOf({ name, unit, floorName, samples, floorSamples }: Figure): string {
  const value = medianOf(samples);
  const floor = medianOf(floorSamples);
  const ratio = unit.includes('/s') ? floor / value : value / floor;
  return `${name}: ${written(value, unit)}; ${floorName}: ${written(floor, unit)}; ${written(ratio, 'times')}`;
}

/**
 * Every round measures each thing and at once its floor, so that what else the machine does meets all of them alike. The
 * first round only warms up.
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
