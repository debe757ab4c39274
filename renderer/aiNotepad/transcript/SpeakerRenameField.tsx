/*
 * Shows a speaker's name as a button that turns into a text field when clicked, and reports a
 * changed name through onRename. One state value, the name at the start of the edit, decides which
 * of the two is rendered. Enter, Escape and loss of focus all end the edit through the same
 * function. The new name isn't kept here: the button shows whatever name the parent passes in.
 */
import { Pencil } from 'lucide-react';
import { type KeyboardEvent, type MouseEvent, useEffect, useRef, useState } from 'react';
import { cutText } from '../../../common/cutText';
import { Icon } from '../../foundation/controls/Icon';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import styles from './TranscriptSection.module.css';

const MAX_CHARS = 80;

interface SpeakerRenameFieldProps {
  speakerId: string;
  name: string;
  onRename: (speakerId: string, name: string) => void;
}

/** Keeps a click on the speaker's name from also moving the player to this line. */
const stopPropagation = (event: MouseEvent | KeyboardEvent) => event.stopPropagation();

export function SpeakerRenameField({ speakerId, name, onRename }: SpeakerRenameFieldProps) {
  /**
   * Name with which the user has started to edit, or null. If the name changes meanwhile, a user who has typed nothing
   * must not change it back.
   */
  const [before, setBefore] = useState<string | null>(null);
  const isEditing = before !== null;
  const input = useRef<HTMLInputElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  // True only when a key ended the edit, so that focus returns to the button. After a blur, focus
  // already belongs to whatever the user chose and must not be pulled back.
  const takesFocus = useRef(false);
  useEffect(() => {
    if (isEditing) input.current?.select();
    else if (takesFocus.current) button.current?.focus();
    takesFocus.current = false;
  }, [isEditing]);

  function end(typed: string | null, byKey: boolean): void {
    if (before === null) return;
    takesFocus.current = byKey;
    setBefore(null);
    // Null comes from Escape and leaves the name alone. An emptied field gives an empty string,
    // which differs from a starting name such as "Ann" and is reported, while "Ann " is trimmed to
    // "Ann" and isn't.
    const wanted = typed === null ? undefined : cutText(typed.trim(), MAX_CHARS);
    if (wanted !== undefined && wanted !== before.trim()) onRename(speakerId, wanted);
  }
  function onKeyDown(event: KeyboardEvent<HTMLInputElement>): void {
    // Stops every key, not just the two handled below, so that surrounding elements don't react to
    // typing.
    stopPropagation(event);
    const isEnd = event.key === 'Enter' || event.key === 'Escape';
    // While an input method is composing text, Enter accepts its suggestion and must not finish
    // the rename.
    if (!isEnd || event.nativeEvent.isComposing) return;
    event.preventDefault();
    end(event.key === 'Enter' ? event.currentTarget.value : null, true);
  }

  if (isEditing)
    return (
      <input
        ref={input}
        // biome-ignore lint/a11y/noAutofocus: the user has just clicked the name to change it
        autoFocus
        className={styles.renaming}
        dir="auto"
        autoComplete="off"
        defaultValue={before}
        maxLength={MAX_CHARS}
        placeholder={translator.__('ai_notepad_rename_speaker_placeholder')}
        aria-label={translateFormat('ai_notepad_rename_speaker_aria', { speaker: name })}
        onKeyDown={onKeyDown}
        onClick={stopPropagation}
        onBlur={({ currentTarget }) => end(currentTarget.value, false)}
      />
    );
  return (
    <button
      ref={button}
      type="button"
      className={styles.speaker}
      title={translator.__('ai_notepad_rename_speaker')}
      aria-label={translateFormat('ai_notepad_rename_speaker_aria', { speaker: name })}
      onKeyDown={stopPropagation}
      onClick={(event) => {
        stopPropagation(event);
        setBefore(name);
      }}
    >
      <span dir="auto">{name}</span>
      <Icon icon={Pencil} size={12} />
    </button>
  );
}
