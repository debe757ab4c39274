type Code = number | null;
type State = (code: Code) => State | undefined;
type Effects = Record<'enter' | 'exit', (token: string) => void> & { consume: (code: Code) => void };

const STAR = 42;

const isLetter = (code: Code): boolean => code !== null && code > 0 && /\w/.test(String.fromCharCode(code));

/** Keeps the asterisk in "5*3" from starting or ending italics. */
const innerStar = {
  tokenize(this: { previous: Code }, effects: Effects, ok: State, nok: State): State {
    return (code) => {
      if (!isLetter(this.previous)) return nok(code);
      effects.enter('data');
      effects.consume(code);
      effects.exit('data');
      return (next) => (isLetter(next) ? ok(next) : nok(next));
    };
  },
};

/** Shows "<name>", "&lt;" and "5*3" exactly as typed. Markdown would treat them as HTML or formatting. */
export function literalTextPlugin(this: { data: () => object }): void {
  const { micromarkExtensions } = this.data() as { micromarkExtensions: object[] };
  const disable = { null: ['htmlFlow', 'htmlText', 'characterReference'] };
  micromarkExtensions.push({ disable, text: { [STAR]: innerStar } });
}
