import type { AcknowledgeItem, DecisionRequest, FocusItem, ReviewItem } from '../homeSchemas';
import type { HomeState } from '../homeSlice';

/* Keys that are unique among all rows of the Today panel. */

export const focusRowKey = ({ id }: FocusItem): string => `focus:${id}`;
export const requestRowKey = ({ source, id }: DecisionRequest): string => `request:${source}:${id}`;
export const acknowledgeRowKey = ({ kind, id }: AcknowledgeItem): string => `acknowledge:${kind}:${id}`;
export const reviewRowKey = ({ subject_type: type, id }: ReviewItem): string => `review:${type}:${id}`;

/** Returns the keys of the rows that can be reached with the arrow keys, in the order in which they are shown. */
export function rowKeysOf({ focus, attention, review }: HomeState): string[] {
  const waiting = attention.data?.waiting_on_you;
  return [
    ...(focus.data?.items ?? []).map(focusRowKey),
    ...(waiting?.to_decide.items ?? []).map(requestRowKey),
    ...(waiting?.items ?? []).map(acknowledgeRowKey),
    ...(review.data?.items ?? []).map(reviewRowKey),
  ];
}
