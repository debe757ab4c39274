/*
 * Shows a phone number as a chip with a menu for calling or copying it. `ChipMenu` cancels the
 * link's navigation on a click and opens the menu instead; the call entry then passes the same
 * `href` to `openInBrowser`, and copying is left to `onCopy`.
 */
import { Menu } from '@mantine/core';
import { Copy, Phone } from 'lucide-react';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import { openInBrowser } from '../../../foundation/utils/openInBrowser';
import { ChipMenu } from './ChipMenu';

interface DetectedPhoneChipProps {
  text: string;
  /** URL that opens the system's phone app with this number. */
  href: string;
  onCopy: () => void;
}

export function DetectedPhoneChip({ text, href, onCopy }: DetectedPhoneChipProps) {
  // A function rather than an element, because `ChipMenu` calls it only while the menu is open.
  const menu = () => (
    <>
      <Menu.Item leftSection={<Icon icon={Phone} size={16} />} onClick={() => void openInBrowser(href)}>
        {translator.__('chat_detected_call')}
      </Menu.Item>
      <Menu.Item leftSection={<Icon icon={Copy} size={16} />} onClick={onCopy}>
        {translator.__('chat_detected_copy_number')}
      </Menu.Item>
    </>
  );
  return <ChipMenu text={text} href={href} kind="phone" menu={menu} />;
}
