import { useCallback, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { useDispatch } from 'react-redux';
import { DeleteMessageDialog } from '../conversation/list/notices/DeleteMessageDialog';
import { messageSnippet } from '../conversation/text/messageText';
import { useIsPageCovered } from '../foundation/dialogs/useIsTopDialog';
import type { AppDispatch } from '../foundation/store/store';
import type { Message } from '../server/chatAdapters/records';
import { ThreadPanel } from './ThreadPanel';
import { lookAtOpenThread } from './threadEvents';
import { deleteThreadMessageAsync } from './threadMessageThunks';
import { useShownThread } from './useShownThread';

/** When the user returns to a thread, marks the replies that arrived in the meantime as read. */
function useReturnToThread(): void {
  const dispatch = useDispatch<AppDispatch>();
  const isCovered = useIsPageCovered();
  useEffect(() => {
    if (isCovered) return;
    const look = () => dispatch(lookAtOpenThread());
    look();
    window.addEventListener('focus', look);
    return () => window.removeEventListener('focus', look);
  }, [dispatch, isCovered]);
}

export function ThreadPanelContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const panel = useShownThread();
  useReturnToThread();
  const [unwanted, setUnwanted] = useState<Message | null>(null);
  const requestDelete = useCallback((message: Message) => setUnwanted(message), []);
  const confirm = () => {
    // Closes the confirmation dialog first, so that the focus returns to the message. When the message is then deleted,
    // the focus moves to the next message.
    flushSync(() => setUnwanted(null));
    if (unwanted?.serverId) void dispatch(deleteThreadMessageAsync({ serverId: unwanted.serverId }));
  };
  const rootServerId = panel?.rootServerId;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the dialog belongs to its thread
  useEffect(() => setUnwanted(null), [rootServerId]);
  if (!panel) return null;
  return (
    <>
      <ThreadPanel key={panel.rootServerId} panel={panel} onRequestDelete={requestDelete} />
      {unwanted && (
        <DeleteMessageDialog
          preview={messageSnippet(unwanted)}
          onCancel={() => setUnwanted(null)}
          onConfirm={confirm}
        />
      )}
    </>
  );
}
