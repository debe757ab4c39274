import { useDispatch, useStore } from 'react-redux';
import { AppNav } from '../../foundation/session/AppNav';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';
import { canPostInChat } from '../../server/chatAdapters/roomTests';
import { buildMessageMenu } from '../menu/buildMessageMenu';
import { MessageHoverToolbar } from '../menu/MessageHoverToolbar';
import styles from './MessageRow.module.css';
import type { MenuChoice } from './messageContextMenu';
import { canHaveReactions, canReplyInThread, messageMenuFlags } from './messageMenuFlags';
import { react } from './messageRowActions';
import { messageScene } from './messageScene';

interface MessageRowToolsProps {
  msg: Message;
  isOwn: boolean;
  isPickerOpen: boolean;
  onPickerOpenChange: (isOpen: boolean) => void;
  onMenuOpenChange: (isOpen: boolean) => void;
  onChoose: (choice: MenuChoice) => void;
}

/** What can be done with a message. It is worked out as the pointer or the focus comes to the row, and not before. */
export function MessageRowTools({ msg, isOwn, isPickerOpen, onChoose, ...changes }: MessageRowToolsProps) {
  const dispatch = useDispatch<AppDispatch>();
  const scene = messageScene(useStore<RootState>().getState(), msg);
  const isFloating = AppNav.Get().useFloatingHoverToolbar;
  return (
    <div className={isFloating ? styles.rail : styles.beside}>
      <MessageHoverToolbar
        msg={msg}
        visible
        isOwnMessage={isOwn}
        hideStatus={scene.chat.isNoteToSelf}
        floating={isFloating}
        menuEntries={buildMessageMenu(messageMenuFlags(scene))}
        onMenuAction={onChoose}
        onMenuOpenChange={changes.onMenuOpenChange}
        canReplyInThread={canReplyInThread(scene)}
        onReplyInThread={() => onChoose({ action: 'reply_in_thread' })}
        enableReaction={canHaveReactions(scene)}
        canAddReactions={canPostInChat(scene.chat)}
        reactionPickerOpen={isPickerOpen}
        onReactionPickerOpenChange={changes.onPickerOpenChange}
        onEmojiClick={(emoji, action) => dispatch(react(msg, emoji, action))}
      />
    </div>
  );
}
