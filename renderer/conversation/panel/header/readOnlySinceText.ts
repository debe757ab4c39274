/*
 * Builds the line that names the date since which a conversation is read-only, or null without an
 * archive time.
 */
import { DateTime } from '../../../foundation/dates/DateTime';
import { fillTemplate } from '../../../foundation/text/fillTemplate';

export const readOnlySinceText = (archivedAt: number | null | undefined): string | null =>
  archivedAt ? fillTemplate('chat_read_only_since', { date: new DateTime(archivedAt).showDate() }) : null;
