import { Notifications } from '@mantine/notifications';
import { MentionSuggestionsPopup } from '../../composer/mentions/MentionSuggestionsPopup';
import { ConfirmDialogHost } from './ConfirmDialogHost';
import { ConnectivityCheckModal } from './ConnectivityCheckModal';

/** What may show above any page. Each opens from a state, so what was asked for before they had loaded shows then. */
export const Overlays = () => (
  <>
    <Notifications limit={4} />
    <ConfirmDialogHost />
    <ConnectivityCheckModal />
    <MentionSuggestionsPopup />
  </>
);
