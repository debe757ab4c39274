import type { TodayActions } from '../actions/todayActions';
import type { YouAnswer } from '../homeSchemas';

interface KindMomentsCardProps {
  you: YouAnswer;
  online: boolean;
  onMessage: (userId: number) => void;
  onRecognize: TodayActions['onRecognize'];
}

export function KindMomentsCard(_props: KindMomentsCardProps) {
  return null;
}
