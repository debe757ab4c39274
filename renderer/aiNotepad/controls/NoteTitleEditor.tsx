import { Tooltip, VisuallyHidden } from '@mantine/core';
import { useEffect, useRef, useState } from 'react';
import { returnFocusToText } from '../../foundation/inputGuard/intendedTextField';
import { translator } from '../../foundation/text/translator';
import { maxMeetingTitleChars } from '../noteText/noteTitles';
import styles from './NoteTitleEditor.module.css';
import { RenameField } from './RenameField';
import { useTextOverflow } from './useTextOverflow';

interface NoteTitleEditorProps {
  /** ID of the heading. */
  id: string;
  title: string;
  /** Undefined when the title is read-only. */
  onRename?: (title: string) => void;
  /** Called after Enter. Focuses the note's text, or returns false when the text is read-only. */
  onWriteOn?: () => boolean;
  level?: 1 | 2;
  className?: string;
}

export function NoteTitleEditor({ id, title, onRename, onWriteOn, level = 2, className = '' }: NoteTitleEditorProps) {
  const [isEditing, setEditing] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const leadsTo = useRef<'text' | 'title' | null>(null);
  const [heading, isCut] = useTextOverflow<HTMLHeadingElement>(`${isEditing} ${title}`);
  const hintId = `${id}-hint`;
  const Heading = level === 1 ? 'h1' : 'h2';

  useEffect(() => {
    const place = isEditing ? null : leadsTo.current;
    leadsTo.current = null;
    // Enter moves the keyboard focus to the note's text. After Escape, or if the text is read-only, the focus returns
    // to the text in which the user was typing, if there is one. On the title's button, the next space would start
    // renaming again.
    if (place && !(place === 'text' && onWriteOn?.())) returnFocusToText(button.current);
  }, [isEditing, onWriteOn]);

  function onEnd(renamed: string | null, byKey: boolean, isKept: boolean): void {
    leadsTo.current = byKey ? (isKept ? 'text' : 'title') : null;
    setEditing(false);
    if (renamed !== null) onRename?.(renamed);
  }

  const content = (
    <Heading ref={heading} id={id} className={`${styles.heading} ${className}`} dir="auto">
      {isEditing && onRename ? (
        <RenameField
          value={title}
          label={translator.__('ai_notepad_rename_label')}
          maxLength={maxMeetingTitleChars}
          className={styles.field}
          onEnd={onEnd}
        />
      ) : onRename ? (
        <button
          ref={button}
          type="button"
          className={styles.button}
          aria-describedby={hintId}
          onClick={() => setEditing(true)}
        >
          {title}
        </button>
      ) : (
        title
      )}
    </Heading>
  );
  return (
    <>
      <Tooltip label={title} position="bottom-start" disabled={!isCut || isEditing} multiline maw={480}>
        {content}
      </Tooltip>
      {onRename && <VisuallyHidden id={hintId}>{translator.__('ai_notepad_rename_hint')}</VisuallyHidden>}
    </>
  );
}
