import type { Verdict } from '../actions/todayActions';
import type { TodaySelection } from '../todayModel';
import type { TodayPanelProps } from './TodayPanel';

/** What the open drawer waits to be confirmed. */
export type DrawerStep = Verdict | 'dismiss' | null;

interface TodayItemDrawerProps extends TodayPanelProps {
  step: DrawerStep;
  reason: string;
  setStep: (step: DrawerStep) => void;
  setReason: (reason: string) => void;
  /** Opens the drawer of a row. */
  openRow: (selection: TodaySelection, step?: DrawerStep) => void;
  close: () => void;
}

export function TodayItemDrawer(_props: TodayItemDrawerProps) {
  return null;
}
