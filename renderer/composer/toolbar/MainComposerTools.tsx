import { useEffect, useRef, useState } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { editorHtmlToMarkup } from '../../foundation/messageText/editorHtml';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { selectRecorderCanSendToChat } from '../../recorder/recorderSelectors';
import { startClipReplyAsync } from '../../screencapture/requests/startClipReplyAsync';
import { selectComposerScheduling } from '../composerSelectors';
import { schedulingErrorCleared, schedulingFinished } from '../composerSlice';
import { openPollDialog } from '../polls/pollActions';
import { ScheduleMenu } from '../scheduled/ScheduleMenu';
import { scheduleMessageAsync } from '../scheduled/scheduledActions';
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
  /** A scheduled message has taken the draft of a chat, as it was then. The chat may not be the open one any more. */
  onScheduled: (chatId: string, html: string) => void;
}

interface ToolsChat {
  chatId: string;
  roomId: number;
  /** Such as "#launch"; empty in a direct chat. */
  roomLabel: string;
  canUpload: boolean;
}

/** The chat that the tools are for; null where nothing can be sent. */
function selectToolsChat({ chats, navigation, auth }: RootState): ToolsChat | null {
  const chat = chats.byId.get(navigation.selectedChatId);
  if (!chat || typeof chat.teamId !== 'number') return null;
  if (chat.canSendIM === false || chat.sendRestriction || chat.archived) return null;
  const canUpload = auth.conf.AllowFileUploads !== false && chat.canUploadFile !== false;
  const roomLabel = chat.isGroupChat && chat.name ? `#${chat.name}` : '';
  return { chatId: chat.id, roomId: chat.teamId, roomLabel, canUpload };
}

const readDraft: AppThunk<string> = (_dispatch, getState) => getState().sendBar.localMessageBody;

/** Schedules the draft of the open chat. True when the server will send it. */
const scheduleDraft =
  ({ chatId, roomId }: ToolsChat, html: string, sendAtMs: number | null): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { chats, sendBar } = getState();
    const chat = chats.byId.get(chatId);
    const refuse = (key: string) => {
      dispatch(schedulingFinished({ chatId, error: translator.__(key) }));
      return false;
    };
    if (chat?.multimediaMessageBody.length) return refuse('chat_schedule_text_only');
    if (sendBar.isImportantMsg || sendBar.isReadReceipt) return refuse('chat_schedule_no_ack');
    const { body } = editorHtmlToMarkup(html);
    const parentMessageId = chat?.replyMessageBody?.serverId ?? null;
    const schedule = { chatId, roomId, body, sendAtMs: sendAtMs ?? Number.NaN, parentMessageId };
    return dispatch(scheduleMessageAsync(schedule));
  };

/** For whoever has closed the menu before the server said no. */
const tellSchedulingError: AppThunk = (_dispatch, getState) => {
  const { error } = getState().composer.scheduling;
  if (error) showToast(error, 'error', { autoClose: 6000 });
};

function useScheduleMenu(chat: ToolsChat | null, onScheduled: MainComposerToolsProps['onScheduled']) {
  const dispatch = useDispatch<AppDispatch>();
  const scheduling = useSelector(selectComposerScheduling);
  const [isOpen, setOpen] = useState(false);
  const [openedAt, setOpenedAt] = useState(() => Date.now());
  const chatId = chat?.chatId;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it belongs to the chat that it was opened in
  useEffect(() => setOpen(false), [chatId]);

  const isMenuThere = useRef(isOpen);
  useEffect(() => {
    isMenuThere.current = isOpen;
  }, [isOpen]);

  const close = () => {
    setOpen(false);
    dispatch(schedulingErrorCleared());
  };
  const toggle = () => {
    if (!isOpen) setOpenedAt(Date.now());
    setOpen(!isOpen);
    dispatch(schedulingErrorCleared());
  };
  const submit = async (sendAtMs: number | null) => {
    if (!chat) return;
    const html = dispatch(readDraft);
    if (await dispatch(scheduleDraft(chat, html, sendAtMs))) {
      setOpen(false);
      onScheduled(chat.chatId, html);
    } else if (!isMenuThere.current) dispatch(tellSchedulingError);
  };
  const isOfChat = scheduling.chatId === chatId;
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
      submitting={isOfChat && scheduling.submitting}
      error={isOfChat ? scheduling.error : null}
      onPreset={(preset) => void submit(presetSendAt(preset))}
      onCustom={(localTime) => void submit(parseSendAtLocal(localTime))}
      onClose={close}
    />
  );
  return { isOpen, onToggle: toggle, menu };
}

/** The tools of the open chat that make something else than a plain message. */
export const MainComposerTools = withErrorHandler(function OpenChatTools({
  disabled,
  onScheduled,
}: MainComposerToolsProps) {
  const dispatch = useDispatch<AppDispatch>();
  const chat = useSelector(selectToolsChat, shallowEqual);
  const voiceActive = useSelector(({ composer }: RootState) => composer.voice.phase !== 'idle');
  const showClip = useSelector(selectRecorderCanSendToChat);
  const schedule = useScheduleMenu(chat, onScheduled);
  if (!chat) return null;
  const { roomId, roomLabel } = chat;
  return (
    <ComposerToolsRow
      showPoll
      showSchedule
      showVoice={chat.canUpload && isVoiceRecordingSupported()}
      showClip={showClip}
      disabled={disabled}
      voiceActive={voiceActive}
      onPoll={() => dispatch(openPollDialog(chat))}
      onVoice={() => void dispatch(startVoiceNoteAsync(chat))}
      onClip={() => void dispatch(startClipReplyAsync({ roomId, ...(roomLabel && { roomName: roomLabel }) }))}
      schedule={schedule}
    />
  );
});
