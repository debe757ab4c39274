import type { ClipboardEvent } from 'react';

/** A person as email programs copy them, for example "Lena Fischer <lena@acme.com>". */
const NAMED_ADDRESS = /^[^<>]*<([^<>\s]+@[^<>\s]+)>$/;

/**
 * Pastes only the address of a person who was copied from an email. The search would find nothing for a name together
 * with an address.
 */
export function pasteAddress(event: ClipboardEvent): void {
  // The search field may have handled the event already, before the element around it.
  if (event.defaultPrevented) return;
  const address = NAMED_ADDRESS.exec(event.clipboardData.getData('text/plain').trim())?.[1];
  if (address && document.execCommand('insertText', false, address)) event.preventDefault();
}
