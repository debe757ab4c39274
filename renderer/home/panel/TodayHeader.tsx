import type { TodayPanelProps } from './TodayPanel';

type TodayHeaderProps = Pick<
  TodayPanelProps,
  'state' | 'schedule' | 'now' | 'online' | 'busy' | 'statusSuggestion' | 'reload' | 'openBrowser'
>;

export function TodayHeader(_props: TodayHeaderProps) {
  return null;
}
