import { Notifications } from '@mantine/notifications';
import { useSelector } from 'react-redux';
import { MentionSuggestionsPopup } from '../../composer/mentions/MentionSuggestionsPopup';
import type { RootState } from '../../foundation/store/store';
import { UpdatedNotice } from '../../updates/UpdatedNotice';
import { WindowsKeysChangedNotice } from '../../updates/WindowsKeysChangedNotice';
import { lazyView } from '../lazyView';
import { ConfirmDialogHost } from './ConfirmDialogHost';
import { ConnectivityCheckModal } from './ConnectivityCheckModal';

const Preference = lazyView(async () => (await import('../../preferences/Preference')).Preference);
const WhatsNew = lazyView(async () => (await import('../../updates/WhatsNewDialog')).WhatsNewDialog);

const Preferences = () =>
  useSelector(({ modals }: RootState) => modals.settingsPreferenceModal.isOpenPreferenceModal) && <Preference />;

/** Made when it opens: of two dialogs the later one lies above, and the preferences open this one. */
const Connectivity = () =>
  useSelector(({ navigation }: RootState) => navigation.isOpenConnectivityCheckModal) && <ConnectivityCheckModal />;

/** The notes stay while the dialog closes. */
const ReleaseNotes = () =>
  useSelector(({ appUpdate: { whatsNew } }: RootState) => whatsNew.onlineStatus !== 'idle') && <WhatsNew />;

/** What may show above any page. Each opens from a state, so what was asked for before they had loaded shows then. */
export const Overlays = () => (
  <>
    <Notifications limit={4} />
    <ConfirmDialogHost />
    <Preferences />
    <ReleaseNotes />
    <Connectivity />
    <MentionSuggestionsPopup />
    <UpdatedNotice />
    <WindowsKeysChangedNotice />
  </>
);
