import { Menu } from '@mantine/core';
import { Check, Languages } from 'lucide-react';
import { useState } from 'react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import { isAutoTranslateOn, setAutoTranslate } from '../../translation/autoTranslateRooms';

interface AutoTranslateToggleProps {
  roomId: string | number | null;
  onToggle: (isOn: boolean) => void;
}

/** The switch in a conversation's menu. */
export function AutoTranslateToggle({ roomId, onToggle }: AutoTranslateToggleProps) {
  const [changed, setChanged] = useState<{ roomId: typeof roomId; isOn: boolean } | null>(null);
  const isOn = changed?.roomId === roomId ? changed.isOn : isAutoTranslateOn(roomId);
  const toggle = () => {
    setAutoTranslate(roomId, !isOn);
    setChanged({ roomId, isOn: !isOn });
    onToggle(!isOn);
  };
  return (
    <Menu.Item
      className={controls.menuItem}
      role="menuitemcheckbox"
      aria-checked={isOn}
      closeMenuOnClick={false}
      leftSection={<Icon icon={Languages} />}
      rightSection={isOn && <Icon icon={Check} size={16} />}
      onClick={toggle}
    >
      {translator.__('auto_translate_room_toggle')}
    </Menu.Item>
  );
}
