/*
 * Turns the labels and series of a chart into SVG coordinates for grid lines, line paths and bars.
 * One scale, which always includes zero, serves the whole chart, so bars can start at the zero
 * line. `lineOf` takes the index of a series, whereas `barOf` takes one of the returned marks.
 */
import type { ChartData } from './normalizeChartData';

export const CHART = { width: 720, height: 320, left: 82, right: 704, top: 18, bottom: 244 };
const BARS_SHARE = 0.8;

interface ChartMark {
  series: number;
  label: number;
  value: number;
  x: number;
  y: number;
}

export function chartGeometry({ labels, series }: ChartData) {
  const values = series.flatMap((each) => each.values).filter((value) => value !== null);
  const low = Math.min(0, ...values);
  // If no value differs from zero, `high` becomes 1, because `yOf` would otherwise divide by zero.
  // With only -5 and -2, it stays 0 and `low` is -5.
  const high = Math.max(0, ...values) || (low === 0 ? 1 : 0);
  const plotHeight = CHART.bottom - CHART.top;
  const band = (CHART.right - CHART.left) / labels.length;
  const slot = (BARS_SHARE * band) / series.length;
  // Both values are divided by two before the subtraction, because the difference of two very large numbers would be
  // Infinity.
  const yOf = (value: number) => CHART.top + ((high / 2 - value / 2) / (high / 2 - low / 2)) * plotHeight;
  const centreOf = (label: number) => CHART.left + band * (label + 0.5);
  // A mark keeps its original label index. Values 3, null, 5 give the labels 0 and 2, so `lineOf`
  // sees the gap and starts again with "M".
  const marks = series.map((each, index) =>
    each.values.flatMap((value, label): ChartMark[] =>
      value === null ? [] : [{ series: index, label, value, x: centreOf(label), y: yOf(value) }],
    ),
  );
  return {
    centreOf,
    zero: yOf(0),
    marks,
    grid: [0, 0.25, 0.5, 0.75, 1].map((share) => ({
      y: CHART.top + share * plotHeight,
      value: high * (1 - share) + low * share,
    })),
    /** Returns the SVG path of a line. The line is interrupted at missing values. */
    lineOf: (index: number) =>
      (marks[index] ?? [])
        .map(({ label, x, y }, place, all) => `${all[place - 1]?.label === label - 1 ? 'L' : 'M'}${x} ${y}`)
        .join(''),
    // With 4 labels and 2 series, a band is 155.5 wide and a slot 62.2. The first bar starts 62.2
    // left of the centre, the second one at the centre.
    barOf: ({ series: index, label, y }: ChartMark) => ({
      x: centreOf(label) - (BARS_SHARE / 2) * band + index * slot,
      y: Math.min(y, yOf(0)),
      width: Math.max(0.5, slot - 1),
      height: Math.max(1, Math.abs(y - yOf(0))),
    }),
  };
}
