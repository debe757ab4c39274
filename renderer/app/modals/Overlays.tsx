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

/**
 * Mounted only when it opens, because the dialog that was mounted last is on top. This one must cover the preferences,
 * from which it can be opened.
 */
const Connectivity = () =>
  useSelector(({ navigation }: RootState) => navigation.isOpenConnectivityCheckModal) && <ConnectivityCheckModal />;

/**
 * The dialog stays mounted after it was first opened, so that its text remains visible during the closing animation.
 */
const ReleaseNotes = () =>
  useSelector(({ appUpdate: { whatsNew } }: RootState) => whatsNew.onlineStatus !== 'idle') && <WhatsNew />;

/**
 * Dialogs and messages that can cover any page. A dialog that is requested before its code has loaded appears a little
 * later.
 */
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
