/*
 * Decides from the store which dialogs of the home page are mounted. A fixed list pairs each
 * dialog with a condition, and a small host component per entry subscribes to that condition and
 * renders the dialog while it holds. The dialogs are lazy views, so the code of most is fetched
 * when they are first mounted, and two are preloaded once the first view has been painted. To add
 * a dialog, declare its lazy view and add an entry to the list.
 */
import type { ComponentType } from 'react';
import { useSelector } from 'react-redux';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import type { RootState } from '../../foundation/store/store';
import { isQaBuild } from '../../foundation/utils/buildSwitches';
import { AfterFirstView, lazyView } from '../lazyView';

/**
 * The condition runs as a store selector, so it is evaluated again whenever the store changes. It
 * should stay cheap, have no side effects and return a plain boolean, so that the host renders
 * again only when the answer changes.
 */
interface HostedDialog {
  Dialog: ComponentType;
  /** Some dialogs are always mounted, because they decide themselves when to open. */
  isMounted: (state: RootState) => boolean;
}

/**
 * `lazyView` expects a function that resolves to the component itself. The modules here use named
 * exports, so each loader waits for the module and then picks its export. Nothing is imported
 * until the loader runs, and a static import of the same module would put its code back into the
 * main bundle.
 */
const ComposerConfirm = lazyView(
  async () => (await import('../../composer/confirm/ComposerConfirmModalContainer')).ComposerConfirmModalContainer,
);

const FormatOffer = lazyView(
  async () => (await import('../../composer/formatOffer/FormatOfferModalContainer')).FormatOfferModalContainer,
);

const EditMessage = lazyView(
  async () => (await import('../../composer/edit/EditMessageModalContainer')).EditMessageModalContainer,
);

/**
 * The code of this dialog is requested only when it is mounted, so a build in which `isQaBuild`
 * returns false never loads it through this list.
 */
const QaSimulator = lazyView(async () => (await import('./QaSimulatorModal')).QaSimulatorModalContainer);

const Reactions = lazyView(
  async () => (await import('../../conversation/reactions/ReactionsModalContainer')).ReactionsModalContainer,
);

const ReadReceiptReport = lazyView(
  async () => (await import('../../conversation/reading/ReadReceiptReportModal')).ReadReceiptReportModal,
);

const UnreadImportantMessages = lazyView(
  async () => (await import('../../conversation/reading/UnreadImportantMessagesModal')).UnreadImportantMessagesModal,
);

/**
 * This one isn't listed directly. The list uses the `RoomGroups` wrapper below, which preloads the
 * code before it mounts the dialog.
 */
const RoomGroup = lazyView(
  async () => (await import('../../chats/roomGroups/RoomGroupDialogContainer')).RoomGroupDialogContainer,
);

const ImageViewer = lazyView(
  async () => (await import('../../media/image/ImageViewerModalContainer')).ImageViewerModalContainer,
);

const Forward = lazyView(
  async () => (await import('../../conversation/forward/ForwardModalContainer')).ForwardModalContainer,
);

/**
 * The viewer's code is fetched when the first PDF is opened. Later openings use the component that
 * is already loaded and draw it in their first render.
 */
const PdfViewer = lazyView(
  async () => (await import('../../media/pdf/PdfViewerModalContainer')).PdfViewerModalContainer,
);

const ReminderTime = lazyView(
  async () => (await import('../../chats/views/saved/ReminderTimePickerContainer')).ReminderTimePickerContainer,
);

const ProfileCard = lazyView(
  async () => (await import('../../people/ProfileHoverCardContainer')).ProfileHoverCardContainer,
);

const ProfilePhoto = lazyView(
  async () =>
    (await import('../../people/ownProfile/ChangeProfilePhotoModalContainer')).ChangeProfilePhotoModalContainer,
);

const SetStatus = lazyView(
  async () => (await import('../../people/ownProfile/SetStatusModalContainer')).SetStatusModalContainer,
);

const CreatePoll = lazyView(async () => (await import('../../composer/polls/CreatePollModal')).CreatePollModal);

const ChooseBackup = lazyView(async () => (await import('../../composer/backup/ChooseBackupModal')).ChooseBackupModal);

const CreateChannel = lazyView(
  async () => (await import('../../channels/create/CreateChannelModal')).CreateChannelModal,
);

/**
 * The dialogs for confirming, converting and joining by link each have their own field in the
 * `channels` state, and null means closed. The fields are independent, so opening one doesn't
 * close another.
 */
const ChannelConfirm = lazyView(
  async () => (await import('../../channels/dialogs/ChannelConfirmModal')).ChannelConfirmContainer,
);

const ConvertToChannel = lazyView(
  async () => (await import('../../channels/dialogs/ConvertToChannelModal')).ConvertToChannelContainer,
);

const JoinLinkedChannel = lazyView(
  async () => (await import('../../channels/dialogs/JoinChannelFromLinkModal')).JoinChannelFromLinkModal,
);

const AddMembers = lazyView(async () => (await import('../../channels/addMembers/AddMembersModal')).AddMembersModal);

const AddToNote = lazyView(
  async () => (await import('../../aiNotepad/fromChat/AddToNoteModalContainer')).AddToNoteModalContainer,
);

const CreateTask = lazyView(async () => (await import('../../tasks/TaskComposerHost')).TaskComposerHost);

/**
 * The list also requires the desktop build for this dialog. In a browser, an open dictation state
 * alone neither mounts it nor loads its code.
 */
const VoiceNote = lazyView(async () => (await import('../../aiNotepad/dictation/DictationModal')).DictationModal);

const StartChat = lazyView(async () => (await import('../../people/startChat/StartChatModal')).StartChatModal);

const OnShiftFinder = lazyView(
  async () => (await import('../../people/onShift/OnShiftFinderModal')).OnShiftFinderModal,
);

/**
 * This dialog shares the `startChatModal` state with `StartChat` but has its own flag, so closing
 * one doesn't by itself close the other.
 */
const EditGroup = lazyView(async () => (await import('../../people/startChat/GroupChatEditModal')).GroupChatEditModal);

/**
 * The loaded component has an error handler of its own, inside the one that `lazyView` adds. The
 * inner one deals with errors while the dialog renders, and the outer one with a failure to load
 * its code.
 */
const DownloadingStatus = lazyView(async () => (await import('./DownloadingStatusModal')).DownloadingStatusModal);

const IncomingWebhooks = lazyView(
  async () => (await import('../../channels/webhooks/IncomingWebhooksContainer')).IncomingWebhooksContainer,
);

/**
 * The lazy view needs a name of its own, because the wrapper below uses both the component and its
 * `preload` function.
 */
const Switcher = lazyView(
  async () => (await import('../../chats/switcher/QuickSwitcherContainer')).QuickSwitcherContainer,
);

/** The quick switcher is always mounted, because it listens for its own keyboard shortcut. */
const QuickSwitcher = () => (
  <AfterFirstView preload={Switcher.preload}>
    <Switcher />
  </AfterFirstView>
);

/** The dialog for groups of chats is mounted before the user opens it. */
const RoomGroups = () => (
  <AfterFirstView preload={RoomGroup.preload}>
    <RoomGroup />
  </AfterFirstView>
);

/** The dialogs of the home page. If several are open, the one that was mounted last is on top. */
const dialogs: readonly HostedDialog[] = [
  {
    Dialog: EditMessage,
    // A message that is edited directly in the conversation needs no dialog.
    isMounted: ({ modals: { editMessageModal: edit } }) => edit.isOpenEditMessageModal && !edit.editMessageData?.inline,
  },
  { Dialog: ImageViewer, isMounted: ({ modals }) => modals.imageViewerModal.isOpenImageViewerModal },
  { Dialog: PdfViewer, isMounted: ({ modals }) => modals.pdfViewerModal.isOpenPdfViewerModal },
  { Dialog: ProfileCard, isMounted: ({ modals }) => modals.userProfileModal.isUserProfileModalOpen },
  { Dialog: ProfilePhoto, isMounted: ({ modals }) => modals.changeProfilePicModal.isOpenProfilePicModal },
  { Dialog: SetStatus, isMounted: ({ status }) => status.dialog.open },
  { Dialog: Reactions, isMounted: ({ modals }) => modals.reactionsModal.isOpenReactionsModal },
  { Dialog: CreatePoll, isMounted: ({ composer }) => composer.poll !== null },
  { Dialog: ChooseBackup, isMounted: ({ composer }) => composer.backupDialog !== null },
  { Dialog: FormatOffer, isMounted: ({ composer }) => composer.formatOffer !== null },
  { Dialog: ComposerConfirm, isMounted: ({ composer }) => composer.confirm !== null },
  {
    Dialog: ReadReceiptReport,
    isMounted: ({ modals }) => modals.readReceiptReportModal.isOpenReadReceiptReportModal,
  },
  {
    Dialog: UnreadImportantMessages,
    isMounted: ({ modals }) => modals.unreadImportantMessagesModal.isOpenUnreadImportantMessagesModal,
  },
  { Dialog: StartChat, isMounted: ({ modals }) => modals.startChatModal.showStartChatModal },
  { Dialog: OnShiftFinder, isMounted: ({ onShift }) => onShift.finder.open },
  { Dialog: EditGroup, isMounted: ({ modals }) => modals.startChatModal.showCreateGroupChatModal },
  { Dialog: IncomingWebhooks, isMounted: ({ incomingWebhooks }) => incomingWebhooks.open !== null },
  { Dialog: CreateChannel, isMounted: ({ channels }) => channels.create.open },
  { Dialog: AddMembers, isMounted: ({ modals }) => modals.addMembersModal.isOpenAddmembersModal },
  { Dialog: ChannelConfirm, isMounted: ({ channels }) => channels.confirm !== null },
  { Dialog: ConvertToChannel, isMounted: ({ channels }) => channels.convert !== null },
  { Dialog: JoinLinkedChannel, isMounted: ({ channels }) => channels.linkJoin !== null },
  { Dialog: Forward, isMounted: ({ messageActions }) => messageActions.forward !== null },
  { Dialog: CreateTask, isMounted: ({ tasks }) => tasks.composer.open },
  { Dialog: VoiceNote, isMounted: ({ aiNotepad }) => isDesktopBuild && aiNotepad.dictation.open },
  { Dialog: AddToNote, isMounted: ({ modals }) => modals.addToNoteModal.source !== null },
  { Dialog: DownloadingStatus, isMounted: ({ modals }) => modals.downloadingStatusModal.isOpenDownloadingStatusModal },
  // `RoomGroup` stays mounted after it has closed. Otherwise, it could not focus the chat list after a group was
  // deleted.
  { Dialog: RoomGroups, isMounted: ({ roomGroups }) => roomGroups.loaded || roomGroups.dialog !== null },
  { Dialog: ReminderTime, isMounted: ({ saved }) => saved.reminderDialog !== null },
  { Dialog: QuickSwitcher, isMounted: () => true },
  { Dialog: QaSimulator, isMounted: isQaBuild },
];

/**
 * Each entry gets its own component, because a hook can't be called in a loop over the list in
 * general, and because a change then renders only the affected entry again. When the condition
 * becomes false, the dialog is unmounted and loses its local state, so it starts afresh the next
 * time. A dialog that must keep state or do something after closing needs a condition that stays
 * true, as `RoomGroups` has.
 */
function Hosted({ Dialog, isMounted }: HostedDialog) {
  return useSelector(isMounted) && <Dialog />;
}

/**
 * This component doesn't read the store itself, so opening a dialog doesn't render the whole list
 * again. The position can serve as the key because the list is a constant: entries are never
 * added, removed or reordered while the app runs.
 */
export function ModalHost() {
  return dialogs.map((dialog, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
    <Hosted key={place} {...dialog} />
  ));
}
