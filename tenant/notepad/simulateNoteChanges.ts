/*
 * On a timer, picks the next pair of note and colleague, appends a line in the colleague's name
 * and reports the change through `touch`.
 */
import { hasOwnClient } from '../chat/events';
import type { Company } from '../company/Company';
import { touch } from './noteEvents';
import { canEdit, notepadOf } from './notes';

const PAUSE = 90_000;
const LINES = [
  'Two more things came to my mind.',
  'I checked this, it is right.',
  'Can we talk about this tomorrow?',
  'The date may still move by a day.',
  'I asked the stores, they agree.',
  'Who takes this one?',
  'Added the numbers of last week.',
];

/** Makes simulated colleagues regularly add lines to notes that they share with the main user. */
export function simulateNoteChanges(company: Company): void {
  const [me] = company.people.values();
  if (!me) return;
  let turn = 0;
  setInterval(() => {
    // Collected anew on each turn, so changes to sharing, deleted notes and people who now have
    // their own client are taken into account.
    const shared = [...notepadOf(company).notes.values()].flatMap((note) =>
      note.deletedAt === null && canEdit(note, me)
        ? [...note.members].flatMap(([person, role]) =>
            role === 'editor' && !hasOwnClient(company, person) ? [{ note, person }] : [],
          )
        : [],
    );
    // With no shared notes, the remainder is `NaN`, so `next` is undefined and the turn ends
    // below.
    const next = shared[turn % shared.length];
    turn += 1;
    const line = LINES[turn % LINES.length] ?? '';
    // Each line is added to a note only once.
    if (!next || next.note.html.includes(line)) return;
    next.note.html += `<p>${next.person.name.split(' ')[0]}: ${line}</p>`;
    // `unref` on the timer lets the process end while it is still running.
    touch(company, next.note);
  }, PAUSE).unref();
}
