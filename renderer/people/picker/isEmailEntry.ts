/*
 * Accepts text with spaces around it, because pasted addresses often have them.
 */
import { inputPatterns } from '../../foundation/errors/inputPatterns';

export const isEmailEntry = (text: string): boolean => inputPatterns.email.test(text.trim());
