/*
 * Draws the account menu: a header with the user's own row, the status line if chat is available,
 * and up to three groups of entries separated by rules. Hooks build the entries as plain data from
 * the profile, the configuration, the update state and the type of build. Each entry holds a
 * function that returns a thunk, and `AccountEntry` dispatches it on a click, usually after
 * closing the panel. The panel moves the keyboard focus into itself on opening and uses
 * `useReturnFocus` for the way back.
 */
import {
  Camera,
  ExternalLink,
  Gift,
  LogOut,
  type LucideIcon,
  RefreshCw,
  Settings,
  ShieldCheck,
  UserRound,
  X,
} from 'lucide-react';
import { Fragment, type ReactNode, useEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { useDispatch, useSelector } from 'react-redux';
import { signOutAsync } from '../../auth/actions/signOut';
import { selectChatAppAccessible } from '../../bootstrap/bootstrapSelectors';
import { Icon } from '../../foundation/controls/Icon';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { adminHomeUrl, chatDashboardUrl, userOverviewUrl } from '../../foundation/utils/tenantLinks';
import { openTenantLink } from '../../links/openTenantLink';
import { toggleChangeProfilePicModal } from '../../modals/changeProfilePicModal';
import { toggleProfilePreviewPanel } from '../../navigation/panelThunks';
import { initPreferenceModal } from '../../preferences/preferenceActions';
import { preferenceTabs } from '../../preferences/preferenceTabs';
import { selectRealtimeUnavailable } from '../../realtime/state/tarnisRealtimeSelectors';
import { openWhatsNew, requestUpdateCheck, requestUpdateRestart } from '../../updates/updateActions';
import { selectHasUnseenWhatsNew, selectHelpMenuUpdateAction } from '../../updates/updateSelectors';
import { UserRow } from '../rows/UserRow';
import { OwnStatusLineContainer } from './OwnStatusLineContainer';
import styles from './ProfilePreviewPanel.module.css';
import { selectOwnProfile } from './selectOwnProfile';
import { updateMenuLabels } from './updateMenuLabels';

interface Entry {
  icon: LucideIcon;
  /**
   * A translation key, which `AccountEntry` translates. It is also the React key, so it must be
   * unique within its group, and the first label of each group must differ from those of the other
   * groups.
   */
  label: string;
  /**
   * Returns the thunk instead of dispatching it, so that the panel can be closed in between.
   */
  run: () => AppThunk;
  /** True when the panel stays open after a click on this entry. */
  stays?: boolean;
  disabled?: boolean;
  danger?: boolean;
  trailing?: ReactNode;
}

/**
 * The session ID is read from the store when the entry is clicked, not when the menu is drawn.
 */
const openWeb =
  (address: string): AppThunk =>
  (_dispatch, getState) =>
    void openTenantLink(address, getState().auth.sessionId ?? '');

/**
 * A restart is requested without opening any dialog. Every other action opens the preferences at
 * the "about" tab, and "check" then also requests an update check, so its progress can be followed
 * there.
 */
const runUpdateAction =
  (action: keyof typeof updateMenuLabels): AppThunk =>
  (dispatch) => {
    if (action === 'restart') {
      dispatch(requestUpdateRestart());
      return;
    }
    dispatch(initPreferenceModal(preferenceTabs.about));
    if (action === 'check') dispatch(requestUpdateCheck());
  };

function useUpdateEntries(): Entry[] {
  const update = useSelector(selectHelpMenuUpdateAction);
  const hasUnseenNotes = useSelector(selectHasUnseenWhatsNew);
  // Without an update action, both entries are left out, the one for the release notes included.
  if (!update) return [];
  const { action, version, disabled } = update;
  const unseen = translator.__('whats_new_unseen_label');
  return [
    {
      icon: Gift,
      label: 'whats_new_title',
      run: () => (dispatch) => void dispatch(openWhatsNew()),
      trailing: hasUnseenNotes && <span className={styles.dot} role="img" aria-label={unseen} title={unseen} />,
    },
    {
      icon: RefreshCw,
      label: updateMenuLabels[action],
      run: () => runUpdateAction(action),
      stays: action === 'restart',
      disabled,
      trailing: <small>{version}</small>,
    },
  ];
}

function useEntries(): Entry[][] {
  const profile = useSelector(selectOwnProfile);
  const updates = useUpdateEntries();
  // Only an explicit false forbids uploading. A missing setting counts as allowed.
  const canUploadPhoto = useSelector((state: RootState) => state.auth.conf.canUploadProfilePhoto !== false);
  const isStaff = profile?.type === 'S';
  const id = profile?.id;
  const photo: Entry = {
    icon: Camera,
    label: 'change_profile_photo',
    // The photo dialog opens while the panel stays mounted, so the button that opened it still
    // exists when the dialog closes.
    run: () => (dispatch) => void dispatch(toggleChangeProfilePicModal(true)),
    stays: true,
  };
  // A restricted user doesn't get the photo entry. For the others, staff get it even if
  // `canUploadProfilePhoto` is false, while the rest need that setting not to be false.
  const own: Entry[] = [
    ...(!profile?.isRestricted && (canUploadPhoto || isStaff) ? [photo] : []),
    { icon: Settings, label: 'preferences_word', run: () => initPreferenceModal() },
    ...updates,
  ];
  // The profile link needs an id, so it is missing until the profile has been loaded. The link to
  // the browser version makes sense only in the desktop build.
  const web: Entry[] = [
    ...(id ? [{ icon: UserRound, label: 'view_profile', run: () => openWeb(userOverviewUrl(id)) }] : []),
    ...(isDesktopBuild
      ? [{ icon: ExternalLink, label: 'open_in_browser', run: () => openWeb(chatDashboardUrl()) }]
      : []),
    ...(isStaff ? [{ icon: ShieldCheck, label: 'manage_this_domain', run: () => openWeb(adminHomeUrl()) }] : []),
  ];
  const leaving: Entry[] = isDesktopBuild
    ? [{ icon: LogOut, label: 'sign_out', run: signOutAsync, stays: true, danger: true }]
    : [];
  // Empty groups are dropped, because each remaining one gets a list and a divider. In a browser
  // build, for example, `leaving` is empty and no rule is drawn at the bottom for it.
  return [own, web, leaving].filter((group) => group.length > 0);
}

function AccountEntry({ icon, label, run, stays, disabled, danger, trailing }: Entry) {
  const dispatch = useDispatch<AppDispatch>();
  // `flushSync` makes React remove the panel before the next statement. With a plain dispatch, the
  // panel could still be mounted when the entry's own action opens a dialog.
  const choose = () => {
    // Closes the panel before a dialog opens. Otherwise, the dialog would later return the keyboard focus to a button
    // that no longer exists.
    if (!stays) flushSync(() => dispatch(toggleProfilePreviewPanel(false)));
    dispatch(run());
  };
  return (
    <li>
      <button type="button" className={danger ? styles.signOut : undefined} disabled={disabled} onClick={choose}>
        <Icon icon={icon} />
        <span className={styles.label}>{translator.__(label)}</span>
        {trailing}
      </button>
    </li>
  );
}

/** Account menu of the signed-in user. */
export const ProfilePreviewPanel = withErrorHandler(function ProfilePreview() {
  const dispatch = useDispatch<AppDispatch>();
  const profile = useSelector(selectOwnProfile);
  const groups = useEntries();
  // Only an explicit false hides the status line. While the access is unknown, the line is shown.
  const hasChat = useSelector((state: RootState) => selectChatAppAccessible(state) !== false);
  // The user's row counts as connected only if the network is up and the realtime connection isn't
  // reported as unavailable.
  const isConnected = useSelector((state: RootState) => state.navigation.isOnline && !selectRealtimeUnavailable(state));
  const close = () => dispatch(toggleProfilePreviewPanel(false));
  useReturnFocus();
  // The selector in the effect below searches only after the header. The focus therefore lands on
  // the first button of the menu itself and not on the close button.
  const panel = useRef<HTMLElement>(null);
  // Moves the keyboard focus into the menu. Otherwise, the user would have to press Tab many times to reach it.
  useEffect(() => panel.current?.querySelector<HTMLElement>(':scope > header ~ * button')?.focus(), []);
  // The first group has a rule above it only if the status line precedes it. With chat, two groups
  // give two rules; without chat, they give one.
  return (
    <section
      ref={panel}
      className={styles.panel}
      aria-label={profile?.name}
      onKeyDown={({ key }) => key === 'Escape' && close()}
    >
      <header className={styles.header}>
        <UserRow
          user={profile}
          svgSize={44}
          showToolTip
          showToolTipBottom
          isConnectedToSocket={isConnected}
          isCurrentUser
        />
        <button type="button" className={styles.close} title={translator.__('close_word')} onClick={close}>
          <Icon icon={X} />
        </button>
      </header>
      {hasChat && <OwnStatusLineContainer />}
      {groups.map((entries, place) => (
        <Fragment key={entries[0]?.label}>
          {(place > 0 || hasChat) && <hr className={styles.divider} />}
          <ul className={styles.entries}>
            {entries.map((entry) => (
              <AccountEntry key={entry.label} {...entry} />
            ))}
          </ul>
        </Fragment>
      ))}
    </section>
  );
});
