import { ExternalLink, LogOut, UserRound, X } from 'lucide-react';
import { useDispatch, useSelector } from 'react-redux';
import { signOutAsync } from '../../auth/actions/signOut';
import { selectBootstrapBusiness } from '../../bootstrap/bootstrapSelectors';
import { Icon } from '../../foundation/controls/Icon';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { chatDashboardUrl, openTenantLink, userOverviewUrl } from '../../foundation/utils/tenantLinks';
import { toggleProfilePreviewPanel, toggleUI } from '../../navigation/panelThunks';
import styles from './ProfilePreviewPanel.module.css';
import { useOwnProfile } from './useOwnProfile';

/** The signed-in person's own account. */
export const ProfilePreviewPanel = withErrorHandler(function ProfilePreview() {
  const dispatch = useDispatch<AppDispatch>();
  const profile = useOwnProfile();
  const business = useSelector(selectBootstrapBusiness);
  const sessionId = useSelector((state: RootState) => state.auth.sessionId);
  const close = () => dispatch(toggleProfilePreviewPanel(false));
  useReturnFocus();
  const openWeb = (address: string) => {
    openTenantLink(address, sessionId ?? '');
    close();
  };
  const signOut = () => {
    dispatch(toggleUI(false));
    void dispatch(signOutAsync()).finally(() => dispatch(toggleUI()));
  };
  return (
    <section className={styles.panel} aria-label={profile?.name} onKeyDown={({ key }) => key === 'Escape' && close()}>
      <header className={styles.header}>
        <ProfileImageContainer name={profile?.name} photo={profile?.photo} svgSize={44} isCurrentUser />
        <div className={styles.person}>
          <strong title={profile?.name}>{profile?.name}</strong>
          <span title={profile?.email ?? ''}>{profile?.email || business?.name}</span>
        </div>
        <button type="button" className={styles.close} title={translator.__('close_word')} onClick={close}>
          <Icon icon={X} />
        </button>
      </header>
      <ul className={styles.entries}>
        {profile?.id && (
          <li>
            <button type="button" onClick={() => openWeb(userOverviewUrl(profile.id as number))}>
              <Icon icon={UserRound} /> {translator.__('view_profile')}
            </button>
          </li>
        )}
        <li>
          <button type="button" onClick={() => openWeb(chatDashboardUrl())}>
            <Icon icon={ExternalLink} /> {translator.__('open_in_browser')}
          </button>
        </li>
        <li className={styles.apart}>
          <button type="button" className={styles.signOut} onClick={signOut}>
            <Icon icon={LogOut} /> {translator.__('sign_out')}
          </button>
        </li>
      </ul>
    </section>
  );
});
