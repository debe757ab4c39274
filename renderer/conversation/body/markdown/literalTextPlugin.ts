import { innerStar, STAR } from '../../../foundation/messageText/asterisks';
import { LETTER } from '../../../foundation/messageText/emphasis';

type Code = number | null;
type State = (code: Code) => State | undefined;
type Effects = Record<'enter' | 'exit', (token: string) => void> & { consume: (code: Code) => void };

const BACKSLASH = 92;
const UNDERSCORE = 95;
/** The character "¯". */
const MACRON = 175;

const isLetter = (code: Code): boolean => code !== null && code > 0 && /\w/.test(String.fromCharCode(code));

/** Keeps both backslashes of "\\server", and the one in "¯\_(ツ)_/¯". In "file\_name", it only escapes the underscore. */
const firstBackslash = {
  tokenize(this: { previous: Code }, effects: Effects, ok: State, nok: State): State {
    return (code) => {
      const { previous } = this;
      if (isLetter(previous)) return nok(code);
      effects.enter('data');
      effects.consume(code);
      return (next) => {
        if (next !== BACKSLASH && !(next === UNDERSCORE && previous === MACRON)) return nok(next);
        effects.consume(next);
        return (after) => {
          effects.exit('data');
          return ok(after);
        };
      };
    };
  },
};

/** Users write "长*宽*高" as a multiplication. In answers of an assistant, such asterisks mean italics. */
const timesSign = innerStar(LETTER);

/** Shows "<name>", "&lt;" and "\\server" exactly as typed. Markdown would treat them as HTML or formatting. */
export function literalTextPlugin(this: { data: () => object }): void {
  const { micromarkExtensions } = this.data() as { micromarkExtensions: object[] };
  const disable = { null: ['htmlFlow', 'htmlText', 'characterReference'] };
  micromarkExtensions.push({ disable, text: { [STAR]: timesSign, [BACKSLASH]: firstBackslash } });
}
