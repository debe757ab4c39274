/*
 * Connects the store's scheduled-message state to the list view: selectors supply the data, and
 * the callbacks dispatch actions or thunks. The room ID comes from the open panel, and that one
 * value decides whether anything is rendered, which room is read and which room a save or a retry
 * addresses.
 */
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { useMentionWiring } from '../mentions/useMentionWiring';
import { loadScheduledAsync } from './loadScheduledAsync';
import { ScheduledMessagesList } from './ScheduledMessagesList';
import {
  cancelScheduledAsync,
  changeScheduledEdit,
  closeScheduledEdit,
  closeScheduledPanel,
  copyScheduledText,
  saveScheduledEditAsync,
  sendScheduledNowAsync,
  startScheduledEdit,
} from './scheduledActions';
import {
  selectScheduledBusy,
  selectScheduledEditing,
  selectScheduledPanel,
  selectScheduledRoom,
  selectScheduledRowErrors,
} from './scheduledSelectors';
import { minSendAtLocal, timeZoneDisplayName } from './scheduleTimes';

/** Shows the scheduled messages of the open chat. Renders nothing while the panel is closed. */
export function ScheduledMessagesPanel() {
  const dispatch = useDispatch<AppDispatch>();
  const roomId = useSelector(selectScheduledPanel)?.roomId;
  const room = useSelector((state: RootState) => selectScheduledRoom(state, roomId));
  const busy = useSelector(selectScheduledBusy);
  const rowErrors = useSelector(selectScheduledRowErrors);
  const editing = useSelector(selectScheduledEditing);
  // The hooks run even while the panel is closed, then with an undefined room ID, because React
  // needs the same hooks in the same order on every render. The early return must stay below them.
  const mentions = useMentionWiring(roomId);
  if (roomId === undefined) return null;
  // The key gives each room its own list instance, so component state doesn't carry over from one
  // room to another.
  return (
    <ScheduledMessagesList
      key={roomId}
      room={room}
      busy={busy}
      rowErrors={rowErrors}
      editing={editing}
      editor={{
        mentions,
        zoneLabel: fillTemplate('chat_your_time_zone', { zone: timeZoneDisplayName() }),
        minLocal: minSendAtLocal(Date.now()),
        onEditChange: (change) => dispatch(changeScheduledEdit(change)),
        // The boolean result is dropped here; a refused save shows up as `editing.error` in the
        // store.
        onEditSave: () => void dispatch(saveScheduledEditAsync(roomId)),
        onEditCancel: () => dispatch(closeScheduledEdit()),
      }}
      onEdit={(message) => dispatch(startScheduledEdit(message))}
      onSendNow={(message) => void dispatch(sendScheduledNowAsync(message))}
      onCancel={(message) => void dispatch(cancelScheduledAsync(message))}
      onCopy={(message) => void dispatch(copyScheduledText(message))}
      onRetry={() => void dispatch(loadScheduledAsync(roomId))}
      onClose={() => dispatch(closeScheduledPanel())}
    />
  );
}
