/*
 * Renders the row of tools for the open chat's composer and connects each tool to the action it
 * starts. `selectToolsChat` reduces the store to the few values the tools need, and without such a
 * chat nothing is rendered. Scheduling takes the longest path: the menu supplies a time, `submit`
 * reads the draft from the store and dispatches `scheduleDraft`, and an error then appears in the
 * menu if it is still open for that chat, or else as a toast.
 */
import { useEffect, useRef, useState } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { openDrivePicker } from '../../drive/chat/openDrivePicker';
import { selectDriveInChats } from '../../drive/state/driveSelectors';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { selectRecorderCanSendToChat } from '../../recorder/recorderSelectors';
import { startClipReplyAsync } from '../../screencapture/requests/startClipReplyAsync';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { selectComposerScheduling } from '../composerSelectors';
import { schedulingErrorCleared } from '../composerSlice';
import { openPollDialog } from '../polls/pollActions';
import { ScheduleMenu } from '../scheduled/ScheduleMenu';
import { scheduleDraft } from '../scheduled/scheduleDraft';
import { schedulePresetLabels } from '../scheduled/schedulePresetLooks';
import {
  minSendAtLocal,
  parseSendAtLocal,
  presetSendAt,
  schedulePresets,
  timeOfDayLabel,
  timeZoneDisplayName,
} from '../scheduled/scheduleTimes';
import { startVoiceNoteAsync } from '../voice/voiceNoteActions';
import { isVoiceRecordingSupported } from '../voice/voiceRecorder';
import { ComposerToolsRow } from './ComposerToolsRow';

interface MainComposerToolsProps {
  disabled: boolean;
  /** Clears the composer when its text is being scheduled. */
  emptyInput: () => void;
}

interface ToolsChat {
  chatId: string;
  /**
   * The chat's `teamId`, which `selectToolsChat` has checked to be a number.
   */
  roomId: number;
  /** For example #launch. Empty in a direct chat. */
  roomLabel: string;
  /** The name of the chat. It begins with # only for a channel. */
  name: string;
  canUpload: boolean;
}

/** Returns the open chat. Null when the user can't send anything there, or when its room doesn't exist yet. */
function selectToolsChat({ chats, navigation, auth }: RootState): ToolsChat | null {
  const chat = chats.byId.get(navigation.selectedChatId);
  if (!chat || typeof chat.teamId !== 'number') return null;
  // Only an explicit false in `canSendIM` blocks the tools, so a chat where the value is missing
  // still gets them.
  if (chat.canSendIM === false || chat.sendRestriction || chat.archived) return null;
  // Uploads count as allowed unless the configuration or the chat says false. A missing value in
  // either place doesn't forbid them.
  const canUpload = auth.conf.AllowFileUploads !== false && chat.canUploadFile !== false;
  const roomLabel = chat.isGroupChat && chat.name ? `#${chat.name}` : '';
  return {
    chatId: chat.id,
    roomId: chat.teamId,
    roomLabel,
    name: isChannelChat(chat) ? roomLabel : (chat.name ?? ''),
    canUpload,
  };
}

/**
 * Reads the draft at the moment of the dispatch, so the component needn't subscribe to the text
 * and render again on each change of it.
 */
const readDraft: AppThunk<string> = (_dispatch, getState) => getState().sendBar.localMessageBody;

/** Shows a scheduling error as a toast, because the schedule menu was closed before the server responded. */
const showSchedulingError =
  (chatId: string): AppThunk =>
  (_dispatch, getState) => {
    const { error } = selectComposerScheduling(getState(), chatId);
    if (error) showToast(error, 'error', { autoClose: 6000 });
  };

/**
 * Holds the state of the schedule menu. The returned `menu` is the element to render, or false
 * while the menu is closed.
 */
function useScheduleMenu(chat: ToolsChat | null, emptyInput: () => void, disabled: boolean) {
  const dispatch = useDispatch<AppDispatch>();
  const chatId = chat?.chatId;
  const { submitting, error } = useSelector((state: RootState) => selectComposerScheduling(state, chatId));
  const [isOpen, setOpen] = useState(false);
  // The time of the last opening. It stays fixed while the menu is open, so the time shown for a
  // preset and the earliest allowed time don't shift between renders.
  const [openedAt, setOpenedAt] = useState(() => Date.now());
  // biome-ignore lint/correctness/useExhaustiveDependencies: closes the menu when the chat changes or an outage begins
  useEffect(() => setOpen(false), [chatId, disabled]);

  /** ID of the chat whose schedule menu is open. */
  const menuOf = useRef<string | null>(null);
  // `submit` continues after an await with the values of an older render. The ref lets it see
  // which menu is open by then.
  useEffect(() => {
    menuOf.current = (isOpen && chatId) || null;
  }, [isOpen, chatId]);

  // The error is kept in the store for each chat, so it would still be there at the next opening
  // if it weren't cleared.
  const forgetError = () => chatId && dispatch(schedulingErrorCleared(chatId));
  const close = () => {
    setOpen(false);
    forgetError();
  };
  const toggle = () => {
    if (!isOpen) setOpenedAt(Date.now());
    setOpen(!isOpen);
    forgetError();
  };
  const submit = async (sendAtMs: number | null) => {
    if (!chat) return;
    // Keeps the IDs of the chat in which the user submitted, because another chat may be open when
    // the server responds.
    const { chatId: ownId, roomId } = chat;
    const draft = { chatId: ownId, roomId, html: dispatch(readDraft), sendAtMs, onTaken: emptyInput };
    const isScheduled = await dispatch(scheduleDraft(draft));
    // For example, if the user schedules in chat A and then opens chat B, the ref holds null or B,
    // so an error for A becomes a toast. If A's menu is still open, it closes on success and stays
    // open on failure to show the error.
    if (menuOf.current !== ownId) dispatch(showSchedulingError(ownId));
    else if (isScheduled) setOpen(false);
  };
  const menu = isOpen && (
    <ScheduleMenu
      target="sendbar-schedule"
      isOpen
      presets={schedulePresets.map((preset) => ({
        preset,
        label: translator.__(schedulePresetLabels[preset]),
        ...(preset === 'in_1_hour' && { detail: timeOfDayLabel(presetSendAt(preset, openedAt)) }),
      }))}
      zoneLabel={fillTemplate('chat_your_time_zone', { zone: timeZoneDisplayName() })}
      minLocal={minSendAtLocal(openedAt)}
      submitting={submitting}
      error={error}
      onPreset={(preset) => void submit(presetSendAt(preset))}
      onCustom={(localTime) => void submit(parseSendAtLocal(localTime))}
      onClose={close}
    />
  );
  return { isOpen, onToggle: toggle, menu };
}

export const MainComposerTools = withErrorHandler(function OpenChatTools({
  disabled,
  emptyInput,
}: MainComposerToolsProps) {
  const dispatch = useDispatch<AppDispatch>();
  // The selector builds a new object on each call. Without `shallowEqual`, each change of the
  // store would render the tools again.
  const chat = useSelector(selectToolsChat, shallowEqual);
  const voiceActive = useSelector(({ composer }: RootState) => composer.voice.phase !== 'idle');
  const showClip = useSelector(selectRecorderCanSendToChat);
  const showDrive = useSelector(({ drive }: RootState) => selectDriveInChats(drive));
  // Must stay above the early return, because React requires the same hooks in each render. That
  // is why the hook accepts a null chat.
  const schedule = useScheduleMenu(chat, emptyInput, disabled);
  if (!chat) return null;
  const { roomId, roomLabel, name: roomName } = chat;
  // A group chat named launch gives #launch, and a direct chat gives its plain name. If both are
  // empty, `roomName` is left out of the clip request.
  const clipName = roomLabel || roomName;
  return (
    <ComposerToolsRow
      showDrive={showDrive}
      showPoll
      showSchedule
      showVoice={chat.canUpload && isVoiceRecordingSupported()}
      showClip={isDesktopBuild && showClip}
      disabled={disabled}
      voiceActive={voiceActive}
      onDrive={() => void dispatch(openDrivePicker({ kind: 'send', roomId: String(roomId), roomName }))}
      onPoll={() => dispatch(openPollDialog(chat))}
      onVoice={() => void dispatch(startVoiceNoteAsync(chat))}
      onClip={() => void dispatch(startClipReplyAsync({ roomId, ...(clipName && { roomName: clipName }) }))}
      schedule={schedule}
    />
  );
});
