/*
 * Shows one person on shift with their hours, status and an optional action. Name, photo and hours
 * come from the lookup result, while the presence is read live from the people directory in the
 * store.
 */
import { VisuallyHidden } from '@mantine/core';
import { memo, type ReactNode } from 'react';
import { useSelector } from 'react-redux';
import { presenceLabel } from '../../foundation/presence';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { selectRealtimeUnavailable } from '../../realtime/state/tarnisRealtimeSelectors';
import type { OnShiftPerson } from '../../server/chatAdapters/records';
import { UserRow } from '../rows/UserRow';
import { UserStatusIndicator } from '../UserStatusIndicator';
import styles from './OnShift.module.css';
import { onShiftHoursLabel } from './onShiftHoursLabel';

interface OnShiftPersonRowProps {
  person: OnShiftPerson;
  /**
   * Rendered after the row, inside the same list item.
   */
  action?: ReactNode;
}

export const OnShiftPersonRow = memo(function OnShiftPersonRow({ person, action }: OnShiftPersonRowProps) {
  const { id, name, avatarUrl } = person;
  // Selects a single value, so a presence change of someone else doesn't render this row again. It
  // is undefined for a person without a record, and the presence is then hidden.
  const onlineState = useSelector((state: RootState) => state.peopleData.peopleById.get(id)?.onlineState);
  // Needs both the network and the realtime connection. Without them the presence may be out of
  // date, so its hidden text for screen readers is left out.
  const isConnected = useSelector((state: RootState) => state.navigation.isOnline && !selectRealtimeUnavailable(state));
  return (
    <li className={styles.person} data-user-id={id}>
      <UserRow
        user={{ id, name: name || '?', photo: avatarUrl, onlineState }}
        isConnectedToSocket={isConnected}
        hidePresence={!onlineState}
        showToolTip
        previewText={onShiftHoursLabel(person)}
        statusSlot={
          <>
            <UserStatusIndicator userId={id} />
            {isConnected && onlineState && (
              <VisuallyHidden component="span">, {translator.__(presenceLabel(onlineState))}</VisuallyHidden>
            )}
          </>
        }
      />
      {action}
    </li>
  );
});
