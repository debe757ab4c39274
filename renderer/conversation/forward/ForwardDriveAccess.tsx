/*
 * Turns the server's answer about access to a Drive file into a list of the selected chats with
 * the number of people in each who lack access. The answer depends on the selection, so it is
 * matched to the current request by key. Until a usable answer exists, the user sees either an
 * error with a retry button or a waiting line. The component keeps no state: the checkbox and the
 * retry button report to the parent through callbacks.
 */
import { Alert, Checkbox } from '@mantine/core';
import controls from '../../foundation/controls/controls.module.css';
import { WaitingLine } from '../../foundation/controls/WaitingLine';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './ForwardModal.module.css';
import { canGrantDriveAccess, driveRequestKey, type ForwardState, loadedDriveReach } from './forwardState';
import { forwardTargetName } from './forwardTargetName';

interface ForwardDriveAccessProps {
  forward: ForwardState;
  onOpenToChats: (isOn: boolean) => void;
  onRetry: () => void;
}

/**
 * Shows how many people in the selected chats can't open the Drive file, and offers to give them access if the user may
 * do so.
 */
export function ForwardDriveAccess({ forward, onOpenToChats, onRetry }: ForwardDriveAccessProps) {
  const { selected, driveReach, openToChats, sending } = forward;
  const loaded = loadedDriveReach(forward);
  // An error counts only if its key equals the key of the current request. After the selection has
  // changed, an error of the earlier request is skipped, and the waiting line below appears
  // instead.
  if (!loaded && driveReach?.error && driveReach.key === driveRequestKey(forward)) {
    return (
      <Alert color="yellow" role="alert">
        {driveReach.error}{' '}
        <button type="button" className={controls.link} onClick={onRetry}>
          {translator.__('drive_retry')}
        </button>
      </Alert>
    );
  }
  if (!loaded) {
    return <WaitingLine text={translator.__('drive_checking_access')} />;
  }
  // The answer has room ids as text, so the numeric `roomId` is converted before the comparison. A
  // room that is no longer selected yields an empty array, which `flatMap` drops, so each
  // remaining row has a name.
  const rooms = loaded.rooms.flatMap((room) => {
    const target = selected.find(({ roomId }) => String(roomId) === room.room_id);
    return target ? [{ ...room, name: forwardTargetName(target) }] : [];
  });
  return (
    <>
      <ul className={styles.access}>
        {rooms.map(({ room_id, name, missing_count: count, can_grant, manager_name: manager }) => (
          <li key={room_id}>
            <bdi>{name}</bdi>: {fillTemplate('drive_chat_missing_count', { count })}
            {!can_grant && count > 0 && (
              <small>
                {manager
                  ? fillTemplate('drive_chat_ask_named_manager', { name: manager })
                  : translator.__('drive_chat_ask_manager')}
              </small>
            )}
          </li>
        ))}
      </ul>
      {canGrantDriveAccess(forward) && (
        <Checkbox
          label={translator.__('drive_chat_grant')}
          disabled={sending}
          checked={openToChats}
          onChange={({ currentTarget }) => onOpenToChats(currentTarget.checked)}
        />
      )}
    </>
  );
}
