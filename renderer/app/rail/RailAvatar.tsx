/*
 * Draws the account button, which shows the user's photo, first name, connection state and status
 * emoji, and toggles the profile preview panel. Whether the panel is open is kept in the store, so
 * the button only dispatches and then follows that state. Until a profile is available, a
 * placeholder takes the place of the face and name.
 */
import type { MouseEvent } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { hideReadChat } from '../../chats/panel/hideReadChat';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { toggleProfilePreviewPanel } from '../../navigation/panelThunks';
import { selectOwnProfile } from '../../people/ownProfile/selectOwnProfile';
import { isMessagingDown } from '../windowFocus';
import styles from './AppRail.module.css';
import { RailStatusEmoji } from './RailStatusEmoji';
import { showChatBeside } from './railSlots';
import { useWasPanelSeen } from './useWasPanelSeen';

export function RailAvatar() {
  const dispatch = useDispatch<AppDispatch>();
  const profile = useSelector(selectOwnProfile);
  const isOpen = useSelector((state: RootState) => state.navigation.showProfilePreviewPanel);
  // The dot needs both conditions: it shows "disconnected" while messaging is down, even if the
  // app is online.
  const isConnected = useSelector((state: RootState) => state.navigation.isOnline && !isMessagingDown(state));
  const wasSeen = useWasPanelSeen(isOpen);
  const toggleAccount = (event: MouseEvent) => {
    // Drops the later clicks of a double click, and any click on an open panel that has been
    // visible for 300 ms or less. If the panel appeared at 1000 ms, a click at 1200 ms is ignored
    // and one at 1400 ms closes it.
    if (event.detail > 1 || (isOpen && !wasSeen(event))) return;
    dispatch(hideReadChat());
    // If another app covers the chats, this brings them back before the panel is toggled beside
    // them.
    dispatch(showChatBeside());
    dispatch(toggleProfilePreviewPanel());
  };
  // An empty first name also falls back to the full name. Without the trim, a leading space would
  // make the first part empty: " Anna Example" gives "Anna".
  const firstName = profile?.userFirstName || profile?.name?.trim().split(/\s/)[0] || '';
  return (
    <button
      type="button"
      className={styles.account}
      data-testid="nav-account"
      title={firstName}
      aria-expanded={isOpen}
      onMouseDown={(event) => isOpen && event.preventDefault()}
      onClick={toggleAccount}
      onKeyDown={({ key }) => key === 'Escape' && isOpen && dispatch(toggleProfilePreviewPanel(false))}
    >
      {profile ? (
        <>
          <span className={styles.face}>
            <ProfileImageContainer name={profile.name} photo={profile.photo} svgSize={36} isCurrentUser />
            <span className={isConnected ? styles.connected : styles.disconnected} />
            <RailStatusEmoji />
          </span>
          <span className={styles.label}>{firstName}</span>
        </>
      ) : (
        <span className={styles.placeholder} data-testid="nav-account-skeleton" />
      )}
    </button>
  );
}
