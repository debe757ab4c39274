import { atSessionEnd } from '../../foundation/session/sessionLife';

/** What is typed beside each note and not asked yet: the panel goes with its note, the words stay. */
export const typedQuestions = new Map<string, string>();
atSessionEnd(() => typedQuestions.clear());
