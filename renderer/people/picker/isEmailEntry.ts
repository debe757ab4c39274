import { inputPatterns } from '../../foundation/errors/inputPatterns';

/** True when the text is a single email address. */
export const isEmailEntry = (text: string): boolean => inputPatterns.email.test(text.trim());
