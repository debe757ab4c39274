/*
 * Connects the questions and notices in the store to two separate dialogs, so that a notice can
 * appear without replacing the question below it. Confirming a question dispatches the action for
 * its kind, while cancelling closes it and runs its optional callback. A question about the open
 * chat also mounts a watcher, which cancels it when the selected chat changes.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { useLast } from '../../foundation/controls/useLast';
import { ConfirmDialog } from '../../foundation/dialogs/ConfirmDialog';
import {
  clearNotice,
  closeConfirmDialog,
  isOfOpenChat,
  selectNotice,
  selectQuestion,
} from '../../foundation/dialogs/confirmDialogSlice';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { confirmedActionByKind } from './confirmedActionByKind';

/** Calls `onLeave` when the user opens another chat. */
function ChatWatcher({ onLeave }: { onLeave: () => void }) {
  const chatId = useSelector((state: RootState) => state.navigation.selectedChatId);
  // The state keeps its initial value, the chat that was open when the watcher was mounted, while
  // `chatId` follows the store.
  const [askedIn] = useState(chatId);
  // `onLeave` is a new function at each render of the host. The effect event calls the latest one
  // without making the effect run again.
  const leave = useEffectEvent(onLeave);
  useEffect(() => {
    if (chatId !== askedIn) leave();
  }, [chatId, askedIn]);
  return null;
}

/** Shows confirmation dialogs, and notices that can appear on top of them. */
export function ConfirmDialogHost() {
  const dispatch = useDispatch<AppDispatch>();
  const question = useSelector(selectQuestion);
  const notice = useSelector(selectNotice);
  const shownQuestion = useLast(question);
  const shownNotice = useLast(notice);

  // `question` belongs to this render, so its callback can still be called after the store has
  // been cleared.
  const cancel = () => {
    dispatch(closeConfirmDialog());
    if (question && 'onCancel' in question) question.onCancel?.();
  };
  const chooseOther = () => {
    dispatch(closeConfirmDialog());
    if (question?.kind === 'groupExists') question.onCreateNew?.();
  };
  const clear = () => dispatch(clearNotice());

  return (
    <>
      {isOfOpenChat(question) && <ChatWatcher onLeave={cancel} />}
      <ConfirmDialog
        isOpen={question !== null}
        request={shownQuestion}
        onConfirm={({ dontShowAgain }) => dispatch(confirmedActionByKind(dontShowAgain))}
        onCancel={cancel}
        onAlternative={chooseOther}
      />
      <ConfirmDialog isOpen={notice !== null} request={shownNotice} onConfirm={clear} onCancel={clear} />
    </>
  );
}
