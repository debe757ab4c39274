type Code = number | null;
type State = (code: Code) => State | undefined;
type Effects = Record<'enter' | 'exit', (token: string) => void> & { consume: (code: Code) => void };

const STAR = 42;

const isLetter = (code: Code): boolean => code !== null && code > 0 && /\w/.test(String.fromCharCode(code));

/** The star of "5*3" is none that begins or ends italics. */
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

/** People write "<name>", "&lt;" and "5*3" for what they are: a message holds no tags or entities. */
export function typedSignsPlugin(this: { data: () => object }): void {
  const { micromarkExtensions } = this.data() as { micromarkExtensions: object[] };
  const disable = { null: ['htmlFlow', 'htmlText', 'characterReference'] };
  micromarkExtensions.push({ disable, text: { [STAR]: innerStar } });
}
