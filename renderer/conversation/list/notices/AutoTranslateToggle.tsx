/*
 * Shows the automatic translation setting of a room as a menu choice, and saves a change before it
 * reports it to `onToggle`.
 */
import { Languages } from 'lucide-react';
import { useState } from 'react';
import { Icon } from '../../../foundation/controls/Icon';
import { MenuChoice } from '../../../foundation/controls/MenuChoice';
import { translator } from '../../../foundation/text/translator';
import { isAutoTranslateOn, setAutoTranslate } from '../../translation/autoTranslateRooms';

interface AutoTranslateToggleProps {
  roomId: string | number | null;
  onToggle: (isOn: boolean) => void;
}

export function AutoTranslateToggle({ roomId, onToggle }: AutoTranslateToggleProps) {
  // Saving the setting doesn't render this component, so the new value is also kept here. It
  // counts for its own room alone: after a change in room 5, room 6 still reads the saved setting.
  const [changed, setChanged] = useState<{ roomId: typeof roomId; isOn: boolean } | null>(null);
  const isOn = changed?.roomId === roomId ? changed.isOn : isAutoTranslateOn(roomId);
  const toggle = () => {
    setAutoTranslate(roomId, !isOn);
    setChanged({ roomId, isOn: !isOn });
    onToggle(!isOn);
  };
  return (
    <MenuChoice
      keepsOpen
      icon={<Icon icon={Languages} />}
      label={translator.__('auto_translate_room_toggle')}
      isOn={isOn}
      onClick={toggle}
    />
  );
}
