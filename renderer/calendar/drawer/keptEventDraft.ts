import { deleteDB } from 'idb';
import { z } from 'zod';
import { log } from '../../foundation/log/log';
import { lastingStorage } from '../../foundation/session/lastingStorage';
import { flag, number, text, textList } from '../../server/apiSchemas/schemaParts';
import { CalendarEventDetail, CalendarEventRow } from '../calendarSchemas';
import { EventReply } from '../event/eventReply';
import { asText } from '../looseFields';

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

/** The drawer as it stood, and what the editor has sent without an answer. */
const KeptEventDraft = z.object({
  mode: z.enum(['new', 'edit', 'detail']),
  row: CalendarEventRow.nullable(),
  detail: CalendarEventDetail.nullable(),
  draft: EventDraft.nullable(),
  untouched: EventDraft.nullable(),
  reply: EventReply.nullable().default(null),
  /** Missing in what earlier versions kept. */
  writtenAt: number.default(0),
  chosen: z.array(z.object({ id: text, name: text })),
  attempt: z
    .object({ draft: EventDraft, existing: CalendarEventDetail.nullable(), key: text, isUnanswered: flag })
    .nullable(),
});
export type KeptEventDraft = z.infer<typeof KeptEventDraft>;

/** Earlier versions took an event for public whose visibility the server hadn't told: a save would make it that. */
function asTold(kept: KeptEventDraft): KeptEventDraft {
  const { mode, detail, draft, untouched, attempt, writtenAt } = kept;
  if (writtenAt || mode !== 'edit' || asText(detail?.visibility)) return kept;
  const untold = <Draft extends KeptEventDraft['draft']>(written: Draft): Draft =>
    written?.visibility === 'public' ? { ...written, visibility: '' } : written;
  return {
    ...kept,
    draft: untold(draft),
    untouched: untold(untouched),
    attempt: attempt && { ...attempt, draft: untold(attempt.draft) },
  };
}

const keyOf = (account: string) => `eventDraft:${account}`;

/** The draft that a page left when it was ended, for the person who wrote it. */
export async function readKeptEventDraft(account: string): Promise<KeptEventDraft | null> {
  // Where earlier versions kept it.
  deleteDB('CalendarDrafts').catch((failure) => log.warn('[calendar] old drafts are not deleted', failure));
  await lastingStorage.restored();
  try {
    const { data } = KeptEventDraft.safeParse(JSON.parse(lastingStorage.getItem(keyOf(account)) ?? 'null'));
    return data ? asTold(data) : null;
  } catch (failure) {
    log.warn('[calendar] no kept draft can be read', failure);
    return null;
  }
}

export function keepEventDraft(account: string, kept: KeptEventDraft | null): void {
  try {
    if (kept) lastingStorage.setItem(keyOf(account), JSON.stringify(kept));
    else lastingStorage.removeItem(keyOf(account));
  } catch (failure) {
    log.warn('[calendar] the draft is not kept', failure);
  }
}
