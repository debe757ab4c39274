import { AiNotepadApiError } from '../service/AiNotepadApiError';

type Rule = readonly [causes: ReadonlyArray<string | number>, text: string];

/** Returns the text of the first rule that lists the error's code or status, or else `otherwise`. */
export function failureText(failure: unknown, rules: readonly Rule[], otherwise: string): string {
  const { code, status } =
    failure instanceof AiNotepadApiError ? failure : { code: 'unknown_error', status: undefined };
  return rules.find(([causes]) => causes.includes(code) || (status && causes.includes(status)))?.[1] ?? otherwise;
}
