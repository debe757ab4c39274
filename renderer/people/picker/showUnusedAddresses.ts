import { fillTemplate } from '../../foundation/text/fillTemplate';
import { showToast } from '../../foundation/utils/showToast';

const READING_MS = 6000;

/** Shows which email addresses were left out because they belong to no colleague. */
export const showUnusedAddresses = (addresses: readonly string[]): string =>
  showToast(fillTemplate('chat_addresses_not_added', { addresses: addresses.join(', ') }), 'warning', {
    autoClose: READING_MS,
  });
