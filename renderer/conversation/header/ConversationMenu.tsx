/*
 * Shows the menu behind the conversation header's "more" button. Each time the menu opens, it
 * checks whether the header is narrow, and if so puts the compact header items above the usual
 * ones.
 */
import { EllipsisVertical } from 'lucide-react';
import { useState } from 'react';
import { ActionsDropdown } from '../../foundation/controls/ActionsDropdown';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { Chat } from '../../server/chatAdapters/records';
import { ConversationMenuItems } from './ConversationMenuItems';
import type { ChatHeaderOperations } from './chatHeaderOperations';
import { CompactHeaderItems } from './menuItems';

interface ConversationMenuProps {
  chat: Chat;
  operations: ChatHeaderOperations;
}

/**
 * Depends on both class names being on the same element. It reads the page directly, so a later
 * change doesn't cause a new render.
 */
const isHeaderNarrow = () => document.querySelector('.chat-panel.resp-heder-menu') !== null;

/** The button for everything else that can be done with the open conversation. */
export function ConversationMenu({ chat, operations }: ConversationMenuProps) {
  // Updated on opening only, so the items don't change while the menu is closing.
  const [isCompact, setCompact] = useState(false);
  return (
    <ActionsDropdown
      label={translator.__('more_action')}
      tooltip
      toggleContent={<Icon icon={EllipsisVertical} />}
      toggleProps={{ 'data-testid': 'conversation-menu-toggle' }}
      menuTestId="conversation-menu"
      onOpenChange={(isOpen) => isOpen && setCompact(isHeaderNarrow())}
    >
      {isCompact && (
        <CompactHeaderItems onSearch={chat.teamId ? operations.search : undefined} onOpenFiles={operations.openFiles} />
      )}
      <ConversationMenuItems chat={chat} operations={operations} />
    </ActionsDropdown>
  );
}
