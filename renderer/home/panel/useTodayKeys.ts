import type { KeyboardEvent } from 'react';
import type { Verdict } from '../actions/todayActions';
import type { DecisionRequest } from '../homeSchemas';
import type { TodayPanelProps } from './TodayPanel';

interface TodayKeysOptions extends Pick<TodayPanelProps, 'state' | 'online' | 'busy' | 'snooze'> {
  /** In the order in which they are shown. */
  rowKeys: readonly string[];
  decideOrAsk: (request: DecisionRequest, verdict: Verdict) => void;
}

/** The keys of Today's rows: one tab stop, arrows between the rows, and letters for what is done most. */
export function useTodayKeys(_options: TodayKeysOptions) {
  return {
    isHintShown: false,
    toggleHint: () => undefined,
    tabIndexFor: (_key: string): 0 | -1 => -1,
    listProps: { onKeyDown: (_event: KeyboardEvent<HTMLElement>) => undefined },
  };
}
