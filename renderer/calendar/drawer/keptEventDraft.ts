import { type DBSchema, type IDBPDatabase, openDB } from 'idb';
import { z } from 'zod';
import { log } from '../../foundation/log/log';
import { flag, text, textList } from '../../server/apiSchemas/schemaParts';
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

/** The drawer as it stood, and what the editor has sent without an answer. */
const KeptEventDraft = z.object({
  mode: z.enum(['new', 'edit', 'detail']),
  row: CalendarEventRow.nullable(),
  detail: CalendarEventDetail.nullable(),
  draft: EventDraft.nullable(),
  untouched: EventDraft.nullable(),
  reply: EventReply.nullable().default(null),
  chosen: z.array(z.object({ id: text, name: text })),
  attempt: z
    .object({ draft: EventDraft, existing: CalendarEventDetail.nullable(), key: text, isUnanswered: flag })
    .nullable(),
});
export type KeptEventDraft = z.infer<typeof KeptEventDraft>;

interface DraftsSchema extends DBSchema {
  /** By account. */
  drafts: { key: string; value: unknown };
}

let opening: Promise<IDBPDatabase<DraftsSchema>> | undefined;
const openAnew = () => {
  opening = undefined;
};

/** The browser writes its simpler storage minutes later: a killed application would have lost it. */
function openDrafts(): Promise<IDBPDatabase<DraftsSchema>> {
  opening ??= openDB<DraftsSchema>('CalendarDrafts', 1, {
    upgrade: (fresh) => void fresh.createObjectStore('drafts'),
    terminated: openAnew,
  });
  opening.catch(openAnew);
  return opening;
}

/** What a page was ended in the midst of, for the person who wrote it. */
export async function readKeptEventDraft(account: string): Promise<KeptEventDraft | null> {
  try {
    const db = await openDrafts();
    return KeptEventDraft.safeParse(await db.get('drafts', account)).data ?? null;
  } catch (failure) {
    log.warn('[calendar] no kept draft can be read', failure);
    return null;
  }
}

export async function keepEventDraft(account: string, kept: KeptEventDraft | null): Promise<void> {
  try {
    const change = (await openDrafts()).transaction('drafts', 'readwrite');
    void (kept ? change.store.put(kept, account) : change.store.delete(account));
    // Said at once: a page that is being left lives too short for the engine to see that nothing follows.
    change.commit();
    await change.done;
  } catch (failure) {
    log.warn('[calendar] the draft is not kept', failure);
  }
}
