import { translator } from '../../foundation/text/translator';
import { copyAndTell } from '../../foundation/utils/copyAndTell';

/** Message with which the user tells the other people in a call that notes are being taken. */
export const consentMessageText = (): string => translator.__('ai_notepad_consent_message');

export async function copyConsentMessage(): Promise<void> {
  await copyAndTell(consentMessageText(), 'ai_notepad_consent_message_copied');
}
