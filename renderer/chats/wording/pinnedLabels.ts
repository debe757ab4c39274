/*
 * Words a number of pins and who pinned something; without a name, the text just says it is
 * pinned.
 */
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';

export const pinnedCountLabel = (count: number): string => fillTemplate('chat_n_pinned', { count });

export const pinnedByLabel = (name?: string | null): string =>
  name ? fillTemplate('chat_pinned_by', { name }) : translator.__('chat_pinned');
