import { isPayload } from '../../server/chatAdapters/valueRules';
import type { AskAiComponent } from '../records/askAiRecords';
import { asText } from './blockValues';

const MOST_LABELS = 200;
const MOST_SERIES = 8;

interface ChartSeries {
  label: string;
  /** One value for each label. Null when the label has no value. */
  values: (number | null)[];
}

export interface ChartData {
  kind: 'bar' | 'line' | 'table';
  title: string;
  labels: string[];
  series: ChartSeries[];
  /** True when the chart was too large, so that some labels or series were left out. */
  limited: boolean;
}

function toNumber(value: unknown): number | null {
  const isNumeric = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  const number = isNumeric ? Number(value) : Number.NaN;
  return Number.isFinite(number) ? number : null;
}

/** Reads the data of a chart, up to the maximum size. Null when it contains no number. */
export function normalizeChartData(block: AskAiComponent, seriesWord: string): ChartData | null {
  const { labels: allLabels, datasets, chart_type: type } = block;
  if (!Array.isArray(allLabels) || !Array.isArray(datasets)) return null;
  const labels = allLabels.slice(0, MOST_LABELS).map(asText);
  const series = datasets.slice(0, MOST_SERIES).flatMap((dataset: unknown, index): ChartSeries[] => {
    if (!isPayload(dataset) || !Array.isArray(dataset.data)) return [];
    const { data } = dataset;
    const label = asText(dataset.label) || `${seriesWord} ${index + 1}`;
    return [{ label, values: labels.map((_, place) => toNumber(data[place])) }];
  });
  if (!series.some(({ values }) => values.some((value) => value !== null))) return null;
  return {
    kind: type === 'bar' || type === 'line' ? type : 'table',
    title: asText(block.title),
    labels,
    series,
    limited: allLabels.length > MOST_LABELS || datasets.length > MOST_SERIES,
  };
}
