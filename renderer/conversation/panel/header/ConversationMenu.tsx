import { EllipsisVertical } from 'lucide-react';
import { memo, useState } from 'react';
import { useSelector } from 'react-redux';
import { ActionsDropdown } from '../../../foundation/controls/ActionsDropdown';
import { Icon } from '../../../foundation/controls/Icon';
import type { RootState } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import { ConversationMenuItems } from './ConversationMenuItems';
import type { ChatHeaderOperations } from './chatHeaderOperations';
import { CompactHeaderItems } from './menuItems';

interface ConversationMenuProps {
  operations: ChatHeaderOperations;
}

const isHeaderNarrow = () => document.querySelector('.chat-panel.resp-heder-menu') !== null;

function OpenChatItems({ isCompact, operations }: ConversationMenuProps & { isCompact: boolean }) {
  const chat = useSelector(({ chats, navigation }: RootState) => chats.byId.get(navigation.selectedChatId));
  if (!chat) return null;
  return (
    <>
      {isCompact && (
        <CompactHeaderItems onSearch={chat.teamId ? operations.search : undefined} onOpenFiles={operations.openFiles} />
      )}
      <ConversationMenuItems chat={chat} operations={operations} />
    </>
  );
}

/**
 * The "More Actions" button of the open conversation, with its menu. Only the open menu reads the chat from the store.
 * Otherwise, each new message would render the button again.
 */
export const ConversationMenu = memo(({ operations }: ConversationMenuProps) => {
  const [isCompact, setCompact] = useState(false);
  // Draws the button again when the language changes, because its label is translated.
  useSelector((state: RootState) => state.common.appLanguage);
  return (
    <ActionsDropdown
      label={translator.__('more_action')}
      tooltip
      toggleContent={<Icon icon={EllipsisVertical} />}
      toggleProps={{ 'data-testid': 'conversation-menu-toggle' }}
      menuTestId="conversation-menu"
      onOpenChange={(isOpen) => isOpen && setCompact(isHeaderNarrow())}
    >
      <OpenChatItems isCompact={isCompact} operations={operations} />
    </ActionsDropdown>
  );
});
