import type { Verdict } from '../actions/todayActions';
import type { DecisionRequest, WaitingOnYou } from '../homeSchemas';

interface WaitingCardsProps {
  waiting: WaitingOnYou;
  zone: string | null;
  webPath: string;
  online: boolean;
  busy: boolean;
  tabIndexFor: (key: string) => 0 | -1;
  onDetails: (request: DecisionRequest) => void;
  onDecide: (request: DecisionRequest, verdict: Verdict) => void;
  onOpen: (address: string) => void;
  onOpenBrowser: (address: string) => void;
}

export function WaitingCards(_props: WaitingCardsProps) {
  return null;
}
