import { translator } from '../../foundation/text/translator';
import { copyToClipboard } from '../../foundation/utils/copyToClipboard';
import { showToast } from '../../foundation/utils/showToast';

/** What the others of a call are told before notes are taken. */
export const consentMessageText = (): string => translator.__('ai_notepad_consent_message');

export async function copyConsentMessage(): Promise<void> {
  await copyToClipboard(consentMessageText());
  showToast('ai_notepad_consent_message_copied', 'success');
}
