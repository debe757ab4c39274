import { z } from 'zod';
import { log } from '../../foundation/log/log';
import { persistentStorage } from '../../foundation/session/persistentStorage';
import { flag, number, text, textList } from '../../server/apiSchemas/schemaParts';
import { CalendarEventDetail, CalendarEventRow } from '../calendarSchemas';
import { EventReply } from '../event/eventReply';

const EventDraft = z.object({
  title: text,
  description: text,
  start: text,
  end: text,
  allDay: flag,
  timeZone: text,
  location: text,
  visibility: text,
  inviteeIds: textList,
});

/**
 * The state of the event drawer, as it is stored on disk. `attempt` is the last request to save the event, if it has
 * not succeeded yet.
 */
const SavedEventDraft = z.object({
  mode: z.enum(['new', 'edit', 'detail']),
  row: CalendarEventRow.nullable(),
  detail: CalendarEventDetail.nullable(),
  draft: EventDraft.nullable(),
  untouched: EventDraft.nullable(),
  reply: EventReply.nullable(),
  writtenAt: number,
  chosen: z.array(z.object({ id: text, name: text })),
  attempt: z
    .object({ draft: EventDraft, existing: CalendarEventDetail.nullable(), key: text, isUnanswered: flag })
    .nullable(),
});
export type SavedEventDraft = z.infer<typeof SavedEventDraft>;

const keyOf = (account: string) => `eventDraft:${account}`;

/** Returns the event or reply that was unsaved when the page was closed. Null when there is none. */
export async function loadSavedEventDraft(account: string): Promise<SavedEventDraft | null> {
  await persistentStorage.restored();
  try {
    return SavedEventDraft.safeParse(JSON.parse(persistentStorage.getItem(keyOf(account)) ?? 'null')).data ?? null;
  } catch (failure) {
    log.warn('[calendar] no kept draft can be read', failure);
    return null;
  }
}

export function writeSavedEventDraft(account: string, kept: SavedEventDraft | null): void {
  try {
    if (kept) persistentStorage.setItem(keyOf(account), JSON.stringify(kept));
    else persistentStorage.removeItem(keyOf(account));
  } catch (failure) {
    log.warn('[calendar] the draft is not kept', failure);
  }
}
