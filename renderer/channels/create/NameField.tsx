/*
 * Shows the name field of a new channel with its picture inside the field. The name and the chosen
 * picture belong to the caller and change through `onName` and `onLook`, and only the open state
 * of the picture picker is kept here. Until there is a picture, a plain # takes its place and
 * can't be clicked. Once there is one, it becomes a button that opens and closes the picker below
 * the field.
 */
import { TextInput } from '@mantine/core';
import { useEffect, useId, useRef, useState } from 'react';
import { translator } from '../../foundation/text/translator';
import type { AvatarSuggestion } from '../../server/chatAdapters/records';
import { ChannelAvatar } from '../ChannelAvatar';
import { ChannelAvatarPicker, type ChosenLook } from '../ChannelAvatarPicker';
import styles from './CreateChannelModal.module.css';
import { CHANNEL_NAME_LENGTH } from './createChannelForm';

interface NameFieldProps {
  name: string;
  isPublic: boolean;
  /**
   * Null until the user picks a look, and then the suggestion is shown instead.
   */
  look: ChosenLook | null;
  suggestion: AvatarSuggestion | null;
  onName: (name: string) => void;
  onLook: (look: ChosenLook) => void;
}

export function NameField({ name, isPublic, look, suggestion, onName, onLook }: NameFieldProps) {
  // Links the picture button to the panel that it opens, and is also the base of the picker's own
  // id.
  const id = useId();
  const input = useRef<HTMLInputElement>(null);
  // Stays true when the picture disappears, for example because the suggestion is removed. The
  // panel is then hidden, and it is open again as soon as there is another picture.
  const [isPicking, setPicking] = useState(false);
  // Moves the focus to the name when the dialog opens. When the form is shown again after an import, a name that is
  // already there doesn't get the focus, because the user goes on adding people.
  useEffect(() => {
    if (!input.current?.value) input.current?.focus();
  }, []);
  // The user's choice comes before the suggestion, so a suggestion that arrives later can't
  // replace it on the screen.
  const shown = look ?? suggestion?.avatar ?? null;
  const changeLabel = translator.__('chat_channel_picture_change');
  return (
    <>
      <TextInput
        ref={input}
        label={translator.__('chat_channel_name')}
        description={translator.__('chat_channel_name_help')}
        inputWrapperOrder={['label', 'input', 'description', 'error']}
        leftSectionPointerEvents={shown ? 'all' : 'none'}
        leftSectionWidth={42}
        leftSection={
          shown ? (
            <button
              type="button"
              className={styles.picture}
              title={changeLabel}
              aria-label={changeLabel}
              aria-expanded={isPicking}
              aria-controls={id}
              onClick={() => setPicking(!isPicking)}
            >
              <ChannelAvatar isPublic={isPublic} look={shown} name={name} />
            </button>
          ) : (
            <span aria-hidden="true">#</span>
          )
        }
        data-autofocus
        data-testid="channel-name"
        autoComplete="off"
        dir="auto"
        maxLength={CHANNEL_NAME_LENGTH}
        value={name}
        onChange={({ currentTarget }) => onName(currentTarget.value)}
      />
      {isPicking && shown && (
        <div id={id}>
          <ChannelAvatarPicker
            id={`${id}-picker`}
            name={name}
            value={shown}
            emojiChoices={suggestion?.emojiChoices}
            onChange={onLook}
          />
          <p className={styles.help}>{translator.__('chat_channel_picture_help')}</p>
        </div>
      )}
    </>
  );
}
