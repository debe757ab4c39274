/*
 * Lays out an open conversation: header, notices, messages, and at the bottom either the composer
 * or the reason why it is missing. Data and operations arrive as props, and `PanelFoot` gets the
 * same props as the panel, so both judge posting rights from the same values. The width of the
 * panel is handled outside React's rendering, by classes that a `ResizeObserver` sets on the outer
 * element. Child containers receive few or no props here.
 */
import { ChevronsDown } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { ComposerSlot } from '../../composer/ComposerSlot';
import { ScheduledLine } from '../../composer/strips/ScheduledLine';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { CelebrationOverlay } from '../celebrations/CelebrationOverlay';
import { MessageArea } from '../list/MessageArea';
import styles from './ChatPanel.module.css';
import { ConversationKeysContainer } from './ConversationKeysContainer';
import { arePrivateChatsOff, canPostIn, isGroupFull, type PostingContext } from './chatPosting';
import { composerNoticeFor } from './composerNoticeFor';
import { DisabledChatNotice } from './DisabledChatNotice';
import { FileDropZoneContainer } from './FileDropZoneContainer';
import { ChatHeaderContainer } from './header/ChatHeaderContainer';
import { ComposerNotice } from './strips/ComposerNotice';
import { DirectStatusLinesContainer } from './strips/DirectStatusLinesContainer';
import { GroupFullBanner } from './strips/GroupFullBanner';
import { PinnedBarContainer } from './strips/PinnedBarContainer';
import { RetentionNotice } from './strips/RetentionNotice';
import { ServiceAccountSettingsLink } from './strips/ServiceAccountSettingsLink';
import { UnreadImportantBanner } from './strips/UnreadImportantBanner';

interface ChatPanelProps extends PostingContext {
  /**
   * The raw configuration value. It is passed on unchanged to `arePrivateChatsOff` and
   * `canPostIn`, which interpret it.
   */
  AllowPrivateChats: unknown;
  canCreateChannels: boolean;
  groupMemberLimit: number;
  /**
   * Used directly as a click handler, so it is called with the click event and must not take that
   * for an option.
   */
  refreshChatHistory: () => void;
  initUnreadImportantMessagesModal: (roomId: number | null) => void;
  /** Settles when the channel was restored, or when restoring it has failed. */
  restoreChannel: (roomId: number) => Promise<unknown>;
  openConvertToChannel: (roomId: number | null) => void;
}

/** Pixels. In a narrower panel, the header hides some of its buttons, and the conversation menu shows them. */
const NARROW = 508;
/**
 * The class name is spelled this way wherever it has to match, so changing it here alone would
 * break the link to the styles.
 */
const NARROW_CLASS = 'resp-heder-menu';
/**
 * Pixels. In a narrower panel, the toolbar of a message has no quick reactions. Users still find them in the reaction
 * picker.
 */
const NARROWEST = 360;
const NARROWEST_CLASS = 'no-quick-reactions';

/** Restores an archived channel, but not twice at the same time. */
function useRestore(restoreChannel: ChatPanelProps['restoreChannel']) {
  // The state drives what is drawn, while the ref below guards against repeated calls. A state
  // change is visible only after the next render, so two quick clicks could both pass a check on
  // the state.
  const [restoring, setRestoring] = useState<number | null>(null);
  const running = useRef<number | null>(null);
  const restore = async (roomId: number | null) => {
    // A missing room ID or 0 ends here, as does a second request for the room that is being
    // restored.
    if (!roomId || running.current === roomId) return;
    running.current = roomId;
    setRestoring(roomId);
    // A rejection is swallowed here so that the two lines below still run. Otherwise the room
    // would stay marked as running, and the user couldn't try again.
    await restoreChannel(roomId).catch(() => {});
    running.current = null;
    setRestoring(null);
  };
  return { restoring, restore };
}

/** Adds CSS classes to a narrow panel, so that its header and the toolbars of messages hide some buttons. */
function useNarrowMark() {
  // The caller must attach this ref to an element that exists at the first render. The effect runs
  // once per mount, so it would not find an element added later.
  const panel = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const { current } = panel;
    if (!current) return;
    const observer = new ResizeObserver(() => {
      const { classList, clientWidth } = current;
      // At a width of 400, the first class is set (400 < 508) and the second is not (400 < 360 is
      // false). At exactly 360, quick reactions still show. The classes are written straight to
      // the element, which works because its `className` in `ChatPanel` stays the same between
      // renders, so React doesn't overwrite them.
      classList.toggle(NARROW_CLASS, clientWidth < NARROW);
      classList.toggle(NARROWEST_CLASS, clientWidth < NARROWEST);
    });
    observer.observe(current);
    return () => observer.disconnect();
  }, []);
  return panel;
}

/** The composer, or the reason why the user can't write. */
function PanelFoot(props: ChatPanelProps) {
  const { chat, AllowPrivateChats, restoreChannel } = props;
  const { restoring, restore } = useRestore(restoreChannel);
  // The notice has priority: when there is one, the text about disabled private chats is not
  // shown, even if `isOff` is true.
  const notice = composerNoticeFor(chat);
  const isOff = arePrivateChatsOff(chat, AllowPrivateChats);
  // All three conditions must hold for the composer. If there is no notice and `isOff` is false
  // but `canPostIn` refuses, the strip below holds just the scheduled messages.
  if (!notice && !isOff && canPostIn(props, AllowPrivateChats)) return <ComposerSlot />;
  return (
    <div className="composer-notice-strips">
      {/* Scheduled messages are shown even if the user can't write, because they can still be cancelled. */}
      <div className={styles.scheduled}>
        <ScheduledLine />
      </div>
      {notice ? (
        <ComposerNotice
          {...notice}
          restoring={restoring !== null && restoring === chat.teamId}
          onRestore={() => void restore(chat.teamId)}
          extra={<ServiceAccountSettingsLink chatId={chat.id} />}
        />
      ) : (
        isOff && <DisabledChatNotice message={translator.__('chat_disabled_text_people')} />
      )}
    </div>
  );
}

/**
 * The drop zone encloses the messages as well as the foot, so files can be dropped on either. It
 * calls `canPostIn` with the same arguments as `PanelFoot`. The button to the newest messages is
 * drawn while `chat.isBottomScroll` is set, and it calls `refreshChatHistory` and does not scroll
 * by itself.
 */
export function ChatPanel(props: ChatPanelProps) {
  const { chat, canCreateChannels, groupMemberLimit: limit, openConvertToChannel } = props;
  const { id, teamId, hasImportantMessages, importantMessageCount } = chat;
  const panel = useNarrowMark();
  const goToNewest = translator.__('jump_to_bottom');
  return (
    <div ref={panel} className={`chat-panel ${styles.panel}`} data-composer="editableDiv">
      <ConversationKeysContainer />
      <CelebrationOverlay />
      <ChatHeaderContainer />
      <RetentionNotice retentionDays={chat.retentionDays} />
      <PinnedBarContainer />
      <DirectStatusLinesContainer />
      <FileDropZoneContainer canPost={canPostIn(props, props.AllowPrivateChats)} chatId={id}>
        {isGroupFull(props, { canCreateChannels, limit }) && (
          <GroupFullBanner limit={limit} onMakePrivateChannel={() => openConvertToChannel(teamId)} />
        )}
        <UnreadImportantBanner
          hasImportantMessages={hasImportantMessages}
          importantMessageCount={importantMessageCount}
          onView={() => props.initUnreadImportantMessagesModal(teamId)}
        />
        <MessageArea />
        {chat.isBottomScroll && (
          <div className={styles.toNewest}>
            <button
              type="button"
              className={`go-btm-btn ${controls.toEnd}`}
              title={goToNewest}
              aria-label={goToNewest}
              onClick={props.refreshChatHistory}
            >
              <Icon icon={ChevronsDown} />
            </button>
          </div>
        )}
        <PanelFoot {...props} />
      </FileDropZoneContainer>
    </div>
  );
}
