/*
 * Lists notes with an icon, a name, a short detail and a button that reports the note's id. The
 * card keeps the order it is given and does not sort or filter, so the choice of notes is up to
 * the caller.
 */
import { Button } from '@mantine/core';
import type { NotepadMeeting } from '../../aiNotepad/records/meetingRecords';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { notesEditedLabel } from '../rules/todayLabels';
import { RowLead } from './RowLead';
import styles from './rows.module.css';
import { TodayCard } from './TodayCard';

/**
 * For a pinned note, the pin replaces both the usual icon and the label with the time of editing.
 */
function NoteRow({ note, onOpen }: { note: NotepadMeeting; onOpen: (id: Id) => void }) {
  // A title of spaces becomes empty, so it counts as missing. It is kept apart from `name`,
  // because the style for unnamed notes depends on it.
  const title = note.title?.trim();
  const name = title || translator.__('ai_notepad_untitled_note');
  // Only an explicit `false` gives the note icon. A missing flag gives the microphone.
  const icon = note.has_ai_lifecycle === false ? 'note-sticky' : 'microphone';
  // The visible button text is the same in every row, so its `aria-label` includes the name of the
  // note.
  return (
    <div className={styles.row}>
      <div className={styles.words}>
        <RowLead icon={note.pinned ? 'thumbtack' : icon} />
        <div className={styles.text}>
          <p className={`${styles.oneLine} ${title ? '' : styles.unnamed}`}>{name}</p>
          <p className={styles.note}>{note.pinned ? translator.__('ai_notepad_pinned') : notesEditedLabel(note)}</p>
        </div>
      </div>
      <div className={styles.buttons}>
        <Button
          size="xs"
          variant="default"
          aria-label={translateFormat('home_notes_open', { title: name })}
          onClick={() => onOpen(note.id)}
        >
          {translator.__('home_pick_up_open')}
        </Button>
      </div>
    </div>
  );
}

/** Pinned and recently edited notes. */
export function YourNotesCard({ notes, onOpen }: { notes: readonly NotepadMeeting[]; onOpen: (id: Id) => void }) {
  if (notes.length === 0) return null;
  return (
    <TodayCard title={translator.__('home_notes')}>
      {notes.map((note) => (
        <NoteRow key={note.id} note={note} onOpen={onOpen} />
      ))}
    </TodayCard>
  );
}
