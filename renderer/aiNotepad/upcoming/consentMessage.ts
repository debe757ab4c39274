import { translator } from '../../foundation/text/translator';
import { copyWithToast } from '../../foundation/utils/copyWithToast';

/** Message with which the user tells the other people in a call that notes are being taken. */
export const consentMessageText = (): string => translator.__('ai_notepad_consent_message');

export async function copyConsentMessage(): Promise<void> {
  await copyWithToast(consentMessageText(), 'ai_notepad_consent_message_copied');
}
