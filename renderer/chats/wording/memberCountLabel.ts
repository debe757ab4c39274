/*
 * Words a member count, with null for an unknown one.
 */
import { countLabel } from './countLabel';

export const memberCountLabel = (count: number | null | undefined): string | null =>
  count == null ? null : countLabel(count, 'chat_one_member', 'chat_n_members');
