/*
 * Shows the introduction to the notepad, with the next meeting if there is one and a button for a
 * blank note. The component holds no state: the meeting, the actions and the readiness notice all
 * come from its parent.
 */
import { Button } from '@mantine/core';
import { NotebookPen, SquarePen } from 'lucide-react';
import type { ReactNode } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { translator } from '../../foundation/text/translator';
import type { NextMeeting } from '../meetingAssistant/prompts/upcomingRules';
import { welcomeNextLabel } from '../upcoming/upcomingLabels';
import styles from './NotepadWelcome.module.css';

interface NotepadWelcomeProps {
  /**
   * Null removes the whole meeting section. With a meeting, its title appears in each build, but
   * the button to take notes only in the desktop build.
   */
  next: NextMeeting | null;
  onTakeNotes: () => void;
  onNewNote: () => void;
  /** Explains what is still needed to transcribe calls, for example a download. */
  readiness: ReactNode;
}

/** Explains the notepad to users who don't have notes yet. */
export function NotepadWelcome({ next, onTakeNotes, onNewNote, readiness }: NotepadWelcomeProps) {
  // The button for a new note is filled only when there is no next meeting. Beside a meeting it
  // gets the default, quieter style.
  return (
    <div className={styles.welcome}>
      <Icon icon={NotebookPen} size={40} strokeWidth={1.5} className={styles.glyph} />
      <h2>{translator.__('ai_notepad_welcome_title')}</h2>
      <p>{translator.__('ai_notepad_welcome_body')}</p>
      {next && (
        <section className={styles.next} aria-label={translator.__('ai_notepad_welcome_next_meeting')}>
          <div>
            <small>{welcomeNextLabel(next)}</small>
            <strong dir="auto">{next.title}</strong>
          </div>
          {isDesktopBuild && (
            <Button onClick={onSingleClick(onTakeNotes)}>{translator.__('ai_notepad_take_notes')}</Button>
          )}
        </section>
      )}
      <Button
        variant={next ? 'default' : 'filled'}
        leftSection={<Icon icon={SquarePen} size={16} />}
        onClick={onSingleClick(onNewNote)}
      >
        {translator.__('ai_notepad_new_note')}
      </Button>
      {readiness}
    </div>
  );
}
