/*
 * Lets asterisks beside an Asian character open or close emphasis based on spaces alone.
 * `chineseBold` registers a construct that runs the library's own tokenizer, then overwrites the
 * flags of the token it has just written. The pairing of stars stays with the library's
 * `resolveAll`.
 */
import { ASIAN_CHARACTER } from './emphasis';

type Code = number | null;
type State = (code: Code) => State | undefined;

interface Marks {
  _open: boolean;
  _close: boolean;
}

interface Context {
  previous: Code;
  events: Array<[kind: string, token: Marks]>;
  parser: { constructs: { text: Record<number, Construct | Construct[]> } };
}

interface Construct {
  name?: string;
  tokenize: (this: Context, effects: object, ok: State, nok: State) => State;
  resolveAll?: (events: object[], context: Context) => object[];
}

const STAR = 42;
const ASIAN = new RegExp(ASIAN_CHARACTER);

const isSpace = (code: Code): boolean => code === null || code < 0 || /\s/.test(String.fromCharCode(code));

const isAsian = (code: Code): boolean => code !== null && ASIAN.test(String.fromCharCode(code));

/** Returns the markdown library's own rule for asterisks. */
const ruleOf = ({ parser }: Context) =>
  [parser.constructs.text[STAR] ?? []].flat().find(({ name }) => name === 'attention') as Construct;

/**
 * Must stay without a `name`: `ruleOf` searches the same list for "attention" and could otherwise
 * find this construct, which would call itself endlessly.
 */
const asianStars: Construct = {
  tokenize(effects, ok, nok) {
    const { previous } = this;
    // Replaces `ok`, because the flags exist only once the library's tokenizer is done. In
    // "**注意！**请看", the second stars stand between "！" and "请", so they may close.
    const end: State = (next) => {
      const marks = this.events.at(-1)?.[1];
      if (marks && (isAsian(previous) || isAsian(next))) {
        marks._open = !isSpace(next);
        marks._close = !isSpace(previous);
      }
      return ok(next);
    };
    return ruleOf(this).tokenize.call(this, effects, end, nok);
  },
  resolveAll: (events, context) => ruleOf(context).resolveAll?.(events, context) ?? events,
};

/**
 * Makes "**注意！**请看" bold. Markdown expects a space between punctuation with asterisks and the next word, but Chinese
 * and Japanese have no such spaces.
 */
export function chineseBold(this: { data: () => object }): void {
  const data = this.data() as { micromarkExtensions?: object[] };
  data.micromarkExtensions ??= [];
  data.micromarkExtensions.push({ text: { [STAR]: asianStars } });
}
