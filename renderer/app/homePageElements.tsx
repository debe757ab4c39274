/*
 * Maps the Redux state to the panels that the home page can show. Each list pairs a condition on
 * the state with a component, and in the left and side columns the order of the entries is also
 * their priority. Components wrapped in `lazyView` load their code through a dynamic import, while
 * those imported at the top load together with this module. `preloadChat` warms up the same
 * `lazyView` objects that are rendered later, which is why those are kept in constants instead of
 * being created inside a list.
 */
import type { ComponentType } from 'react';
import { selectAskAiDockShown } from '../askAi/dock/dockSelectors';
import { selectChatAppAccessible, selectNoAppsEnabled } from '../bootstrap/bootstrapSelectors';
import { ChatNavPanelContainer } from '../chats/navigation/ChatNavPanelContainer';
import { preloadChatSearch } from '../chats/panel/ChatNavPanel';
import type { ChatView } from '../chats/views/chatViewsSlice';
import { EarlyTypingBuffer } from '../composer/focus/EarlyTypingBuffer';
import { isScheduledPanelVisible } from '../composer/scheduled/scheduledSelectors';
import { isPinsPanelVisible } from '../conversation/pins/pinsSlice';
import type { RootState } from '../foundation/store/store';
import { isTeamInfoVisible } from '../navigation/isConversationCovered';
import { isOnShiftPanelVisible } from '../people/onShift/onShiftSelectors';
import { ProfilePreviewPanel } from '../people/ownProfile/ProfilePreviewPanel';
import { isThreadPanelVisible } from '../threads/threadsSelectors';
import { NotepadPanelHost } from './layout/NotepadPanelHost';
import { lazyView } from './lazyView';

/**
 * An entry is plain data, so adding a panel to a column means adding an entry at the position that
 * matches its priority.
 */
interface Panel {
  /**
   * Gets the whole state instead of one slice, because some conditions combine slices.
   * `isViewOpen`, for example, reads both `chatViews` and `channels`.
   */
  isShown: (state: RootState) => boolean;
  /**
   * The type declares no props, so a view must get its data by itself.
   */
  View: ComponentType;
}

/** True when the user has access to the chat. */
export const selectHasChat = (state: RootState): boolean =>
  selectChatAppAccessible(state) && !selectNoAppsEnabled(state);

/** Apps that replace the whole page, including the chat list. */
export const wholePanels: readonly Panel[] = [
  {
    // The loader returns the component itself, not the module. That is why this entry and the
    // other lazy ones pick a named export after the import.
    isShown: ({ navigation }) => navigation.showAskAiPanel,
    View: lazyView(async () => (await import('../askAi/panel/AskAiPanel')).AskAiPanel),
  },
  { isShown: ({ navigation }) => navigation.showNotepadPanel, View: NotepadPanelHost },
  {
    isShown: ({ navigation }) => navigation.showDrivePanel,
    View: lazyView(async () => (await import('../drive/panel/DrivePanel')).DrivePanel),
  },
];

/** The panels of the left column. Only the first panel whose `isShown` is true is visible. */
export const leftPanels: readonly Panel[] = [
  { isShown: ({ navigation }) => navigation.showProfilePreviewPanel, View: ProfilePreviewPanel },
  { isShown: (state) => state.navigation.showChatNavigationPanel && selectHasChat(state), View: ChatNavPanelContainer },
  {
    // This condition doesn't check `selectHasChat`, unlike the one for the chat list above, so the
    // flag alone decides.
    isShown: ({ navigation }) => navigation.showPeoplePanel,
    View: lazyView(async () => (await import('../people/PeoplePanelContainer')).PeoplePanelContainer),
  },
];

/**
 * `EarlyTypingBuffer` is imported statically, so it is available before the code of the
 * conversation has arrived. No other `lazyView` call here passes a second argument.
 */
export const ChatPanel = lazyView(
  async () => (await import('../conversation/panel/ChatPanelContainer')).ChatPanelContainer,
  EarlyTypingBuffer,
);

/**
 * Shared by `sidePanels` and `preloadChat`. A second `lazyView` call for the same import would
 * create a separate object, and preloading that one would not prepare the one in the list.
 */
const ThreadPanel = lazyView(async () => (await import('../threads/ThreadPanelContainer')).ThreadPanelContainer);
/**
 * Kept in a constant for the same reason as `ThreadPanel`.
 */
const AskAiDock = lazyView(async () => (await import('../askAi/dock/AskAiDock')).AskAiDock);

/** Preloads the code of the conversation and of the panels beside it, one part after the other. */
export async function preloadChat(): Promise<void> {
  // The conversation comes first because the other parts only add to it. Each `await` holds back
  // the next step, and a step that rejects ends the sequence, so the parts after it are not
  // preloaded here.
  await ChatPanel.preload();
  // Imported dynamically, so that loading this module doesn't also load the code that prepares
  // message bodies.
  const { prepareMessageBodies } = await import('../conversation/body/prepareMessageBodies');
  await prepareMessageBodies();
  await preloadChatSearch();
  // The side panels come last, because they appear beside a conversation that is already open.
  await ThreadPanel.preload();
  await AskAiDock.preload();
}

/**
 * Builds the condition for one view. Browsing channels takes precedence: if `chatViews.open` is
 * 'threads' and `channels.browse.open` is true, `isViewOpen('threads')` returns false and only the
 * browse entry matches. At most one entry of `centerPanels` is therefore true at a time, so their
 * order doesn't matter.
 */
const isViewOpen =
  (view: ChatView) =>
  ({ chatViews, channels }: RootState): boolean =>
    chatViews.open === view && !channels.browse.open;

/**
 * Views that can cover the open conversation. Create each of them with `lazyView`. Otherwise, `whenShown` would not
 * wait until the view has loaded.
 */
export const centerPanels: readonly Panel[] = [
  {
    // Has its own flag in the `channels` slice, which is why it can be true while `chatViews.open`
    // still names another view.
    isShown: ({ channels }) => channels.browse.open,
    View: lazyView(async () => (await import('../chats/views/browse/BrowseChannelsContainer')).BrowseChannelsContainer),
  },
  {
    isShown: isViewOpen('threads'),
    View: lazyView(async () => (await import('../chats/views/threads/ThreadsViewContainer')).ThreadsViewContainer),
  },
  {
    isShown: isViewOpen('mentions'),
    View: lazyView(async () => (await import('../chats/views/mentions/MentionsViewContainer')).MentionsViewContainer),
  },
  {
    isShown: isViewOpen('saved'),
    View: lazyView(async () => (await import('../chats/views/saved/SavedViewContainer')).SavedViewContainer),
  },
  {
    isShown: isViewOpen('unreads'),
    View: lazyView(async () => (await import('../chats/views/unreads/UnreadsViewContainer')).UnreadsViewContainer),
  },
  {
    isShown: isViewOpen('drafts'),
    View: lazyView(async () => (await import('../chats/views/drafts/DraftsViewContainer')).DraftsViewContainer),
  },
  {
    isShown: isViewOpen('deleted'),
    View: lazyView(
      async () => (await import('../chats/views/deleted/RecentlyDeletedContainer')).RecentlyDeletedContainer,
    ),
  },
];

/**
 * The label is optional, and the entry for `ThreadPanel` has none. Code that reads `resizeLabel`
 * must handle undefined.
 */
interface SidePanel extends Panel {
  /** Accessible name of the handle that resizes the panel. */
  resizeLabel?: string;
}

/** The panels of the column beside the conversation. Only the first panel whose `isShown` is true is visible. */
export const sidePanels: readonly SidePanel[] = [
  {
    isShown: isTeamInfoVisible,
    View: lazyView(async () => (await import('../channels/teamInfo/TeamInfoPanelContainer')).TeamInfoPanelContainer),
    resizeLabel: 'team_info_resize',
  },
  {
    isShown: isThreadPanelVisible,
    View: ThreadPanel,
  },
  {
    isShown: isPinsPanelVisible,
    View: lazyView(async () => (await import('../conversation/pins/PinnedPanelContainer')).PinnedPanelContainer),
    resizeLabel: 'chat_resize_pins_panel',
  },
  {
    isShown: isOnShiftPanelVisible,
    View: lazyView(async () => (await import('../people/onShift/OnShiftRosterPanel')).OnShiftRosterPanel),
    resizeLabel: 'chat_resize_on_shift_panel',
  },
  {
    isShown: isScheduledPanelVisible,
    View: lazyView(async () => (await import('../composer/scheduled/ScheduledMessagesPanel')).ScheduledMessagesPanel),
    resizeLabel: 'chat_resize_scheduled_panel',
  },
  {
    isShown: selectAskAiDockShown,
    View: AskAiDock,
    resizeLabel: 'ask_ai_resize_dock',
  },
];
