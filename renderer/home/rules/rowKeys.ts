import type { AcknowledgeItem, DecisionRequest, FocusItem, ReviewItem } from '../homeSchemas';

/* What tells the rows of Today apart, over all its lists. */

export const focusRowKey = ({ id }: FocusItem): string => `focus:${id}`;
export const requestRowKey = ({ source, id }: DecisionRequest): string => `request:${source}:${id}`;
export const acknowledgeRowKey = ({ kind, id }: AcknowledgeItem): string => `acknowledge:${kind}:${id}`;
export const reviewRowKey = ({ subject_type: type, id }: ReviewItem): string => `review:${type}:${id}`;
