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
 * This dialog is mounted only when it opens, because the dialog that was mounted last is on top. The user opens it from
 * the preferences, so it must cover the preferences.
 */
const Connectivity = () =>
  useSelector(({ navigation }: RootState) => navigation.isOpenConnectivityCheckModal) && <ConnectivityCheckModal />;

/** The dialog stays mounted after it was opened, so that the text remains visible during the closing animation. */
const ReleaseNotes = () =>
  useSelector(({ appUpdate: { whatsNew } }: RootState) => whatsNew.onlineStatus !== 'idle') && <WhatsNew />;

/**
 * Dialogs and messages that can cover any page. They read their state from the store, so a request made before they
 * have loaded is not lost.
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
