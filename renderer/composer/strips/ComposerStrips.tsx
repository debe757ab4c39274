/*
 * Stacks the strips that belong to the selected chat's next message: scheduled messages, the
 * important mark, the backup person and the voice note. One selector derives the conditions from
 * the store, and the strips' callbacks dispatch actions that change the store, which then decides
 * what is rendered next. Mounting restores a kept voice note, and unmounting cancels a recording.
 */
import { useEffect } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { BackupPersonPicker } from '../backup/BackupPersonPicker';
import { selectComposerBackup } from '../composerSelectors';
import { backupCleared, backupPersonChosen, backupWaitChosen, DEFAULT_BACKUP_WAIT_MINUTES } from '../composerSlice';
import { toggleIsImpMsg } from '../send/draftActions';
import { cancelVoiceRecordingFor, restoreVoiceNote } from '../voice/voiceNoteActions';
import { BackupLine } from './BackupLine';
import { ComposerVoiceNote } from './ComposerVoiceNote';
import { ImportantStrip } from './ImportantStrip';
import { ScheduledLine } from './ScheduledLine';

interface StripChat {
  chatId: string;
  roomId: number;
}

/**
 * Builds a new object on each call, so it must be used with `shallowEqual`. Otherwise each store
 * update would render the strips again.
 */
function selectStripState({ chats, navigation, sendBar, auth }: RootState) {
  const chat = chats.byId.get(navigation.selectedChatId);
  // Only an explicit false blocks the mark. A setting or chat property that is undefined counts as
  // allowed.
  const isImportant =
    sendBar.isImportantMsg && auth.conf.ImportantMessagesEnabled !== false && chat?.canSendImportantMsg !== false;
  return { chatId: chat?.id, roomId: chat?.teamId, isImportant, isRestricted: Boolean(chat?.ackRestriction) };
}

/**
 * Without a stored backup, the line shows the default waiting time and no person. The picker is
 * keyed by chat, so its local state isn't carried into another chat.
 */
function BackupOfNextMessage({ chatId, roomId }: StripChat) {
  const dispatch = useDispatch<AppDispatch>();
  const backup = useSelector((state: RootState) => selectComposerBackup(state, chatId));
  const person = backup?.person ?? null;
  return (
    <BackupLine
      roomId={roomId}
      minutes={backup?.minutes ?? DEFAULT_BACKUP_WAIT_MINUTES}
      hasChoice={person !== null}
      onWait={(minutes) => dispatch(backupWaitChosen({ chatId, minutes }))}
      onClear={() => dispatch(backupCleared(chatId))}
      picker={
        <BackupPersonPicker
          key={chatId}
          id={`composer-backup-person-${roomId}`}
          testId="backup-person"
          roomId={roomId}
          person={person}
          onChange={(chosen) => dispatch(backupPersonChosen({ chatId, person: chosen }))}
        />
      }
    />
  );
}

export const ComposerStrips = withErrorHandler(function StripsOfOpenChat() {
  const dispatch = useDispatch<AppDispatch>();
  const { chatId, roomId, isImportant, isRestricted } = useSelector(selectStripState, shallowEqual);
  // Depends only on `dispatch`, so a change of the selected chat alone neither restores a note nor
  // cancels a recording.
  useEffect(() => {
    void dispatch(restoreVoiceNote());
    return () => void dispatch(cancelVoiceRecordingFor());
  }, [dispatch]);
  // Comes after the hooks, whose order must not change. The type check lets a room ID of 0 pass.
  if (!chatId || typeof roomId !== 'number') return null;
  // The clicked button disappears with its strip, so the focus is moved to the input explicitly.
  const disarm = () => {
    dispatch(toggleIsImpMsg(false));
    document.getElementById('editableDiv')?.focus();
  };
  return (
    <>
      <ScheduledLine />
      {isImportant && <ImportantStrip onDisarm={disarm} />}
      {isImportant && !isRestricted && <BackupOfNextMessage chatId={chatId} roomId={roomId} />}
      <ComposerVoiceNote chatId={chatId} />
    </>
  );
});
