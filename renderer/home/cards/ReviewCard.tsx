import type { ReviewAnswer, ReviewItem } from '../homeSchemas';

interface ReviewProps {
  zone: string | null;
  now: number;
  online: boolean;
  busy: boolean;
  onOpenBrowser: (address: string) => void;
}

interface ReviewRowProps extends ReviewProps {
  item: ReviewItem;
  tabIndex: 0 | -1;
  onStillAccurate: () => void;
}

export function ReviewRow(_props: ReviewRowProps) {
  return null;
}

interface ReviewCardProps extends ReviewProps {
  review: ReviewAnswer;
  tabIndexFor: (key: string) => 0 | -1;
  onStillAccurate: (item: ReviewItem) => void;
}

export function ReviewCard(_props: ReviewCardProps) {
  return null;
}
