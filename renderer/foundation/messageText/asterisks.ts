import { ASIAN_CHARACTER } from './emphasis';

type Code = number | null;
type State = (code: Code) => State | undefined;
type Effects = Record<'enter' | 'exit', (token: string) => void> & { consume: (code: Code) => void };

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
  tokenize: (this: Context, effects: Effects, ok: State, nok: State) => State;
  resolveAll?: (events: object[], context: Context) => object[];
}

export const STAR = 42;

function matcherOf(pattern: string): (code: Code) => boolean {
  const character = new RegExp(pattern);
  return (code) => code !== null && code > 0 && character.test(String.fromCharCode(code));
}

const isAsian = matcherOf(ASIAN_CHARACTER);
const isEnd = matcherOf('[,;)]');
const isSpace = (code: Code): boolean => code === null || code < 0 || /\s/.test(String.fromCharCode(code));

/** Keeps asterisks between two letters, such as those in "5*3*2", from becoming italics. */
export function innerStar(letter: string): Construct {
  const isLetter = matcherOf(letter);
  return {
    tokenize(effects, ok, nok) {
      return (code) => {
        if (!isLetter(this.previous)) return nok(code);
        effects.enter('data');
        effects.consume(code);
        effects.exit('data');
        return (next) => (isLetter(next) ? ok(next) : nok(next));
      };
    },
  };
}

/** Returns the markdown library's own rule for asterisks. */
const ruleOf = ({ parser }: Context) =>
  [parser.constructs.text[STAR] ?? []].flat().find(({ name }) => name === 'attention') as Construct;

/**
 * Makes "**注意！**请看" bold. Markdown expects a space between punctuation with asterisks and the next word, but Chinese
 * and Japanese have no such spaces. Also keeps the asterisks in "count(*) or max(*)" from becoming italics.
 */
const outerStars: Construct = {
  tokenize(effects, ok, nok) {
    const { previous } = this;
    const end: State = (next) => {
      const marks = this.events.at(-1)?.[1];
      if (marks && (isAsian(previous) || isAsian(next))) {
        marks._open = !isSpace(next);
        marks._close = !isSpace(previous);
      }
      if (marks && isEnd(next)) marks._open = false;
      return ok(next);
    };
    return ruleOf(this).tokenize.call(this, effects, end, nok);
  },
  resolveAll: (events, context) => ruleOf(context).resolveAll?.(events, context) ?? events,
};

/** Decides which asterisks start or end bold and italic text, as `STARRED` does. */
export function asterisks(this: { data: () => object }): void {
  const data = this.data() as { micromarkExtensions?: object[] };
  data.micromarkExtensions?.push({ text: { [STAR]: [innerStar(String.raw`\w`), outerStars] } });
}
