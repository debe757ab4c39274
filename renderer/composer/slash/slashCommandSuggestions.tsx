/*
 * Supplies the suggestions shown while the name of a slash command is being typed. Searching and
 * checking for a complete command both rely on `writtenName`, which reads the caret and the text
 * from the DOM. Choosing an entry replaces the input with the command and a space, after which
 * `writtenName` no longer matches and the list is empty.
 */
import { translator } from '../../foundation/text/translator';
import { pasteCaretAt } from '../input/caret';
import type { SuggestionSource } from '../input/useInlineSuggestions';
import styles from './slashCommandSuggestions.module.css';
import { type SlashCommandEntry, slashCommandTable } from './slashCommandTable';

/** Returns the command name that is being typed. Undefined when there is other text in the input. */
function writtenName(input: HTMLElement): string | undefined {
  const selection = getSelection();
  if (!selection?.isCollapsed || !input.contains(selection.focusNode)) return undefined;
  const rest = document.createRange();
  rest.selectNodeContents(input);
  // The range runs from the caret to the end of the input. Text in it means that the caret is not
  // at the end.
  rest.setStart(selection.focusNode as Node, selection.focusOffset);
  if (rest.toString()) return undefined;
  // "/Re" gives "re", and a lone "/" gives an empty name, which matches all entries in `search`.
  return /^\/([a-z]*)$/i.exec(input.textContent ?? '')?.[1]?.toLowerCase();
}

/** Suggests commands such as /remind when the user types a slash. */
export const slashCommandSuggestions: SuggestionSource<SlashCommandEntry> = {
  name: 'slash',
  label: 'chat_slash_label',
  search(input) {
    const written = writtenName(input);
    return written === undefined ? [] : slashCommandTable.filter(({ name }) => name.startsWith(written));
  },
  choose(input, { name }) {
    // Selects the whole input, so that the command takes the place of the typed part.
    getSelection()?.selectAllChildren(input);
    pasteCaretAt('text', `/${name} `);
  },
  // True for "/mute", but not for "/remind", which needs arguments.
  isWritten: (input, { name, runsBare }) => runsBare && writtenName(input) === name,
  toRow: ({ name, argsKey, descriptionKey }) => ({
    key: name,
    content: (
      <span className={styles.command}>
        <b>/{name}</b> {argsKey && <small>{translator.__(argsKey)}</small>}
        <small className={styles.description}>{translator.__(descriptionKey)}</small>
      </span>
    ),
  }),
};
