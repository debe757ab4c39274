/*
 * Lets the user choose a channel's picture: an emoji or the initials of its name, on one of the
 * fixed colours. The chosen look isn't stored here. It comes in as a prop, and every change goes
 * out through the callback as a whole look, with one field replaced and the other kept. The only
 * state is whether the emoji panel is open, and disabling the picker hides that panel as well as
 * blocking the buttons and the colours.
 */
import { Button } from '@mantine/core';
import { Check, Shuffle, Smile } from 'lucide-react';
import { useRef, useState } from 'react';
import { EmojiPickerPanel } from '../composer/pieces/EmojiPickerPanel';
import { Icon } from '../foundation/controls/Icon';
import { translator } from '../foundation/text/translator';
import { CHANNEL_COLORS } from '../server/chatAdapters/channelLook';
import type { ChannelLook } from '../server/chatAdapters/records';
import { channelInitials } from './ChannelAvatar';
import pictures from './ChannelAvatar.module.css';
import styles from './ChannelAvatarPicker.module.css';

export type ChosenLook = Pick<ChannelLook, 'emoji' | 'color'>;

interface ChannelAvatarPickerProps {
  id: string;
  /** The channel's name. Its initials are shown when no emoji is chosen. */
  name: string;
  value: ChosenLook;
  emojiChoices?: readonly string[];
  disabled?: boolean;
  onChange: (look: ChosenLook) => void;
}

type Part = Pick<ChannelAvatarPickerProps, 'id' | 'value' | 'disabled' | 'onChange'>;

/**
 * The radio buttons share a name built from the picker's id, so two pickers on one page don't
 * clear each other's choice. Disabling the fieldset disables all its radio buttons at once.
 */
function Colours({ id, value, disabled, onChange }: Part) {
  return (
    <fieldset className={styles.colours} disabled={disabled}>
      <legend>{translator.__('chat_channel_picture_color')}</legend>
      {CHANNEL_COLORS.map((color) => {
        const name = translator.__(`chat_color_${color}`);
        return (
          <label key={color} className={`${styles.swatch} ${pictures[color]}`} title={name}>
            <input
              type="radio"
              name={`${id}-color`}
              aria-label={name}
              checked={value.color === color}
              onChange={() => onChange({ ...value, color })}
            />
            <Icon icon={Check} size={14} />
          </label>
        );
      })}
    </fieldset>
  );
}

export function ChannelAvatarPicker(props: ChannelAvatarPickerProps) {
  // Without choices the list is empty, so the index of the next emoji is 0 % 0, which is NaN, and
  // the shuffle button isn't rendered. With three choices and the last one selected, (2 + 1) % 3 =
  // 0 leads back to the first. An emoji outside the list has index -1 and also leads to the first.
  const { id, name, value, emojiChoices = [], disabled = false, onChange } = props;
  const [isPicking, setPicking] = useState(false);
  const emojiButton = useRef<HTMLButtonElement>(null);
  const initials = channelInitials(name);
  // The emoji that the shuffle button selects. After the last emoji, the first one follows.
  const next = emojiChoices[(emojiChoices.indexOf(value.emoji ?? '') + 1) % emojiChoices.length];
  const button = { size: 'compact-sm', variant: 'default', disabled } as const;
  // Closing removes the panel, and the focus inside it would be lost, so it goes back to the
  // button that opened the panel.
  const fold = () => {
    setPicking(false);
    emojiButton.current?.focus();
  };
  return (
    <div id={id} className={styles.picker}>
      <div className={styles.buttons}>
        {next && next !== value.emoji && (
          <Button
            {...button}
            leftSection={<Icon icon={Shuffle} size={14} />}
            onClick={() => onChange({ ...value, emoji: next })}
          >
            {translator.__('chat_channel_picture_shuffle')}
          </Button>
        )}
        <Button
          {...button}
          ref={emojiButton}
          leftSection={<Icon icon={Smile} size={14} />}
          aria-expanded={isPicking}
          onClick={() => setPicking(!isPicking)}
        >
          {translator.__('chat_channel_picture_emoji')}
        </Button>
        {value.emoji && initials && (
          <Button {...button} leftSection={initials} onClick={() => onChange({ ...value, emoji: null })}>
            {translator.__('chat_channel_picture_letters')}
          </Button>
        )}
      </div>
      {isPicking && !disabled && (
        <EmojiPickerPanel
          show
          autoFocus
          onLeave={fold}
          onEmojiSelect={({ native }) => {
            // An entry without a native character can't be stored as the emoji, so the look stays
            // as it is and the panel stays open.
            if (!native) return;
            onChange({ ...value, emoji: native });
            fold();
          }}
        />
      )}
      <Colours id={id} value={value} disabled={disabled} onChange={onChange} />
    </div>
  );
}
