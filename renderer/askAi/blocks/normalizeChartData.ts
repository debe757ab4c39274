import type { AskAiComponent } from '../records/askAiRecords';

export const normalizeChartData = (_block: AskAiComponent, _seriesWord: string): object | null => null;
