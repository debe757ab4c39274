/**
 * Decides whether a new password satisfies the rule that a company has chosen by its code. A
 * password must be long enough, contain what `needs` lists and consist only of `allowed`
 * characters, so 'abc 1' fails 'AN' because of the space.
 */
interface PasswordRule {
  /** A valid password matches all of these expressions. */
  needs: RegExp[];
  allowed: RegExp;
  hint?: string;
}

const letter = /[A-Za-z]/;
const digit = /\d/;

/** Keyed by the code in the company's configuration. An unknown code has no requirements. */
export const passwordRules: Readonly<Record<string, PasswordRule>> = {
  AC: { needs: [], allowed: /^.*$/s },
  AN: {
    needs: [letter, digit],
    allowed: /^[A-Za-z\d!$%@#£€*?&]*$/,
    hint: 'alphabet_and_number_is_required',
  },
  ANC: {
    needs: [letter, digit, /[@$!%*#?&]/],
    allowed: /^[A-Za-z\d@$!%*#?&]*$/,
    hint: 'alphabet_number_and_special_character_is_required',
  },
  UNANC: {
    needs: [/[a-z]/, /[A-Z]/, digit, /[@$!%*?&]/],
    allowed: /^[A-Za-z\d@$!%*?&]*$/,
    hint: 'uppercase_lowercase_alphabet_number_and_special_character_is_required',
  },
};

export function passesPasswordRule(password: string, complexity: string, minLength: number): boolean {
  // A plain lookup would also find inherited members, for example for the code 'constructor'.
  const rule = Object.hasOwn(passwordRules, complexity) ? passwordRules[complexity] : undefined;
  if (!rule) return true;
  // The expressions are shared between calls. They must stay without the `g` flag, with which
  // `test` would continue from its last position.
  const isComplete = rule.needs.every((need) => need.test(password));
  return password.length >= minLength && rule.allowed.test(password) && isComplete;
}
