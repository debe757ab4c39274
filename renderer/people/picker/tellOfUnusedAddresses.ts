import { fillTemplate } from '../../foundation/text/fillTemplate';
import { showToast } from '../../foundation/utils/showToast';

const READING_MS = 6000;

/** Conversations are for colleagues: says which of the typed addresses belong to none. */
export const tellOfUnusedAddresses = (addresses: readonly string[]): string =>
  showToast(fillTemplate('chat_addresses_not_added', { addresses: addresses.join(', ') }), 'warning', {
    autoClose: READING_MS,
  });
