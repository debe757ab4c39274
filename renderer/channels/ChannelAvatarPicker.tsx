import type { ChannelLook } from '../server/chatAdapters/records';

export type ChosenLook = Pick<ChannelLook, 'emoji' | 'color'>;

export interface ChannelAvatarPickerProps {
  id: string;
  /** The channel's, whose initials stand where no emoji is chosen. */
  name: string;
  value: ChosenLook;
  emojiChoices?: readonly string[];
  disabled?: boolean;
  onChange: (look: ChosenLook) => void;
}

/** Chooses the emoji and the colour of a channel's picture. */
export function ChannelAvatarPicker(_props: ChannelAvatarPickerProps) {
  return null;
}
