import { translator } from '../../foundation/text/translator';
import { copyAndTell } from '../../foundation/utils/copyAndTell';

/** Message for the other people in a call before notes are taken. */
export const consentMessageText = (): string => translator.__('ai_notepad_consent_message');

export async function copyConsentMessage(): Promise<void> {
  await copyAndTell(consentMessageText(), 'ai_notepad_consent_message_copied');
}
