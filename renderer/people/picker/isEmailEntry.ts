import { inputPatterns } from '../../foundation/errors/inputPatterns';

/** Whether what somebody typed is an e-mail address, and nothing but that. */
export const isEmailEntry = (text: string): boolean => inputPatterns.email.test(text.trim());
