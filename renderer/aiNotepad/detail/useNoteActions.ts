/*
 * Gathers what the header menu of a note needs: flags, labels and a callback for each action.
 * `useNoteCopyActions` builds the copy callbacks, and `useNoteActions` takes `onCopyNotes` as an
 * option and passes it on with the other actions. Rights and the audio overview's state come from
 * the Redux store, while the server work is done by thunks that the callbacks dispatch. Actions
 * that need a dialog only report its name through `onOpenDialog`, so the caller has to show it.
 */
import { useState } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { platform } from '../../foundation/platform/platform';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import { copyWithToast } from '../../foundation/utils/copyWithToast';
import { openZedavCsActivity } from '../account/openZedavCsActivity';
import { analyticsMeetingId } from '../analyticsMeetingId';
import { askAiAboutMeeting } from '../chat/aiChatScopeThunks';
import { copyNoteLink } from '../links/noteLinks';
import { convertToMeetingNoteAsync, setMeetingPinnedAsync } from '../list/changeMeeting';
import { deleteMeetingAsync, restoreMeetingAsync } from '../list/deleteMeetingAsync';
import { generateAudioOverview } from '../media/audioOverview';
import { loadDocument } from '../media/openSource';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { noteHtmlToPlainText } from '../noteText/convertNoteText';
import { actionItemsMarkdown, insightsMarkdown, noteMarkdown, summaryMarkdown } from '../noteText/noteMarkdown';
import { titleWhileUnsent } from '../noteText/noteTitles';
import {
  noteWindowIdFromLocation,
  noteWindowKeptOnTop,
  rememberNoteWindowKeptOnTop,
} from '../noteWindow/noteWindowIdentity';
import { openInOwnWindow } from '../noteWindow/openInOwnWindow';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { ChatSection } from '../records/sharingRecords';
import { selectNotepadConfig } from '../selectors/captureSelectors';
import {
  selectAudioOverviewStatus,
  selectMeetingActionItems,
  selectMeetingArtifacts,
  selectNoteHasText,
  selectNoteHtml,
} from '../selectors/contentSelectors';
import { isMeetingPinned } from '../selectors/meetingSelectors';
import {
  selectCanDeleteMeeting,
  selectCanEditMeeting,
  selectCanLeaveMeeting,
  selectCanLinkAccount,
  selectCanLogActivity,
  selectCanUnlinkAccount,
  selectCanViewSharing,
  selectLoggedActivity,
} from '../selectors/permissionSelectors';
import { hasPendingEdit } from '../state/mergeMeetingRecord';
import { type AudioOverviewOffer, type HeaderActions, isAiNote, isCompleted } from './headerMenuItems';
import { allowEditorReplacement } from './useKeepActiveEditor';

/**
 * Each name is passed to `onOpenDialog` by one of the callbacks below. A new dialog needs a name
 * here and a caller that renders it.
 */
export type NoteDialog = 'share' | 'send' | 'delete' | 'leave' | 'account' | 'log';

/** State of the audio overview for the menu. Null when the menu doesn't offer it. */
function selectAudioOverviewOffer(state: RootState, meeting: NotepadMeeting): AudioOverviewOffer | null {
  // Only an explicit `false` turns the feature off. A config that is missing or lacks the flag
  // leaves it on.
  const isOff = selectNotepadConfig(state)?.audio_overview_enabled === false;
  if (!isCompleted(meeting) || !isAiNote(meeting) || isOff) return null;
  // The status is checked before the right to edit, so a user who may only read can still listen
  // to a finished overview or see that one is being generated. Only starting a new one needs the
  // right to edit.
  const status = selectAudioOverviewStatus(state, meeting.id);
  if (status === 'ready') return 'listen';
  if (status === 'generating') return 'generating';
  return selectCanEditMeeting(state, meeting.id) ? 'generate' : null;
}

/**
 * Linking and unlinking share the account dialog, so either right is enough for `hasAccount`. The
 * object is new on each call, so `useSelector` needs `shallowEqual` with it.
 */
const selectRights = (state: RootState, id: NotepadMeeting['id']) => ({
  canShare: selectCanViewSharing(state, id),
  canDelete: selectCanDeleteMeeting(state, id),
  canLeave: selectCanLeaveMeeting(state, id),
  hasAccount: selectCanLinkAccount(state, id) || selectCanUnlinkAccount(state, id),
  canLogActivity: selectCanLogActivity(state, id),
  activity: selectLoggedActivity(state, id),
});

/**
 * Returns undefined for an empty text, so that a caller can tell from the missing callback that
 * there is nothing to copy.
 */
function copyText(text: string, toast: string): (() => void) | undefined {
  if (!text) return undefined;
  return () => void copyWithToast(text, toast);
}

/** Copies the text from the editor, because `meeting` doesn't contain unsaved changes. */
const copyNotes =
  (meeting: NotepadMeeting): AppThunk =>
  (_dispatch, getState) => {
    // Reads the state when the thunk runs, not when the menu was rendered, so the copy includes
    // what was typed in between.
    const state = getState();
    const { id } = meeting;
    const html = selectNoteHtml(state, id);
    const ahead = () => ({
      title: titleWhileUnsent(meeting, html),
      // Removes the "# " from the first line, because the copied text already has a heading with the title.
      notes: noteHtmlToPlainText(html).replace(/^# /, ''),
    });
    // Spreading `false` adds nothing. Title and notes are therefore replaced only while an edit is
    // pending, and `ahead` converts the HTML only then.
    const note = { ...meeting, ...(hasPendingEdit(state.aiNotepad, id) && ahead()) };
    const text = noteMarkdown(note, selectMeetingArtifacts(state, id), selectMeetingActionItems(state, id));
    void copyWithToast(text, 'ai_notepad_notes_copied');
  };

/** Returns callbacks that copy the note or one of its sections. They are undefined when there is no text. */
export function useNoteCopyActions(meeting: NotepadMeeting) {
  const dispatch: AppDispatch = useDispatch();
  const artifacts = useSelector((state: RootState) => selectMeetingArtifacts(state, meeting.id));
  const actionItems = useSelector((state: RootState) => selectMeetingActionItems(state, meeting.id));
  // A section without text keeps its key in `onCopySection`, but the value is undefined.
  const copySection = (text: string) => copyText(text, 'ai_notepad_section_copied');
  const onCopySection: Partial<Record<ChatSection, () => void>> = {
    summary: copySection(summaryMarkdown(artifacts)),
    insights: copySection(insightsMarkdown(artifacts)),
    action_items: copySection(actionItemsMarkdown(actionItems)),
  };
  const hasText = useSelector((state: RootState) => selectNoteHasText(state, meeting.id));
  // Selects a boolean instead of the text, so that typing doesn't render the menu again with every
  // letter.
  const isAhead = useSelector((state: RootState) => hasPendingEdit(state.aiNotepad, meeting.id));
  // If the user has just deleted all text, `meeting` still has the old text, which must not be copied.
  const rest = isAhead ? { ...meeting, notes: '' } : meeting;
  // `hasText` covers the text in the editor. The second check also allows copying when the typed
  // text is empty but the artifacts or action items still yield some Markdown.
  const isCopied = hasText || noteMarkdown(rest, artifacts, actionItems) !== '';
  const onCopyNotes = isCopied ? () => dispatch(copyNotes(meeting)) : undefined;
  return { artifacts, actionItems, onCopySection, onCopyNotes };
}

const openInWeb =
  ({ id }: NotepadMeeting): AppThunk =>
  (dispatch) => {
    trackAnalyticsEvent({ event: 'open_in_web_clicked' }, { meeting_id: analyticsMeetingId(id) });
    void dispatch(loadDocument(id));
  };

/**
 * `onCopyNotes` is missing when there is nothing to copy. It is handed to the menu unchanged, so
 * the undefined value gets there too.
 */
interface NoteActionsOptions {
  isOnline: boolean;
  onCopyNotes?: () => void;
  onOpenDialog: (dialog: NoteDialog) => void;
  /** Plays the audio overview. */
  onListen: () => void;
}

export function useNoteActions(meeting: NotepadMeeting, options: NoteActionsOptions): HeaderActions {
  const { isOnline, onCopyNotes, onOpenDialog, onListen } = options;
  const dispatch: AppDispatch = useDispatch();
  const { id } = meeting;
  // Without `shallowEqual`, the fresh object from `selectRights` would cause a render after every
  // change of the store.
  const rights = useSelector((state: RootState) => selectRights(state, id), shallowEqual);
  const { activity } = rights;
  const audioOverviewState = useSelector((state: RootState) => selectAudioOverviewOffer(state, meeting));
  const [keepOnTop, setKeepOnTop] = useState(noteWindowKeptOnTop);
  // A local note gets no link and no window of its own, and deleting it asks first even while
  // online.
  const isLocal = isLocalNoteId(id);
  // Decides between two actions that exclude each other: a note window can be kept on top, and any
  // other window can open the note in its own.
  const isNoteWindow = noteWindowIdFromLocation() !== null;

  async function toggleKeepOnTop(): Promise<void> {
    // Keeps the value that the platform returns, not the one that was requested, so the menu and
    // the remembered value agree with the result.
    const isKept = await platform.noteWindows.setKeepOnTop(!keepOnTop);
    rememberNoteWindowKeptOnTop(isKept);
    setKeepOnTop(isKept);
  }
  function remove(): void {
    // Asks first if the deletion can't be undone: while offline, and for a note that only this device has.
    if (!isOnline || isLocal) onOpenDialog('delete');
    // `deleteMeetingAsync` shows its errors itself, so they are ignored here.
    else void dispatch(deleteMeetingAsync(id)).catch(() => undefined);
  }
  // Does nothing while the overview is being generated. The menu gets this callback in that state
  // too, because only a null state leaves it out.
  function pressAudioOverview(): void {
    if (audioOverviewState === 'listen') onListen();
    else if (audioOverviewState === 'generate') void dispatch(generateAudioOverview(String(id)));
  }

  // Most optional actions are undefined when they don't apply. `onShare` and `onDelete` are set in
  // any case, so the menu must check `canShare` and `canDelete` for them. A logged activity takes
  // precedence over logging a new one, so at most one of `onOpenLoggedActivity` and
  // `onLogActivity` is set.
  return {
    isOnline,
    canShare: rights.canShare,
    canDelete: rights.canDelete,
    keepOnTop,
    audioOverviewState,
    linkedAccountName: meeting.account?.name ?? null,
    loggedActivityAccountName: activity?.account?.name ?? null,
    onShare: () => onOpenDialog('share'),
    onSendToChat: () => onOpenDialog('send'),
    onAskAiAboutMeeting: () => void dispatch(askAiAboutMeeting(id)),
    onConvertToMeetingNote() {
      allowEditorReplacement();
      // `convertToMeetingNoteAsync` shows its errors itself, so they are ignored here.
      void dispatch(convertToMeetingNoteAsync(id)).catch(() => undefined);
    },
    onCopyNotes,
    onAudioOverview: audioOverviewState ? pressAudioOverview : undefined,
    onCustomerAccount: rights.hasAccount ? () => onOpenDialog('account') : undefined,
    onOpenLoggedActivity: activity ? () => void dispatch(openZedavCsActivity(activity.url)) : undefined,
    onLogActivity: !activity && rights.canLogActivity ? () => onOpenDialog('log') : undefined,
    // Sends the wanted state, which is the opposite of the one in the rendered `meeting`, instead
    // of a request to toggle.
    onTogglePinned: () => void dispatch(setMeetingPinnedAsync(id, !isMeetingPinned(meeting))),
    onCopyLink: isLocal ? undefined : () => void dispatch(copyNoteLink(id)),
    onOpenInWindow: isDesktopBuild && !isNoteWindow && !isLocal ? () => openInOwnWindow(meeting) : undefined,
    onToggleKeepOnTop: isNoteWindow ? () => void toggleKeepOnTop() : undefined,
    onOpenInWeb: () => dispatch(openInWeb(meeting)),
    onLeave: rights.canLeave ? () => onOpenDialog('leave') : undefined,
    onDelete: remove,
    onRestore: () => void dispatch(restoreMeetingAsync(id)),
  };
}
