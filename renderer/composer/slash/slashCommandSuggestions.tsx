import { translator } from '../../foundation/text/translator';
import { pasteCaretAt } from '../input/caret';
import type { SuggestionSource } from '../input/useInlineSuggestions';
import styles from './slashCommandSuggestions.module.css';
import { type SlashCommandEntry, slashCommandTable } from './slashCommandTable';

/** The command name that is being written, when there is nothing else in the input. */
function writtenName(input: HTMLElement): string | undefined {
  const selection = getSelection();
  if (!selection?.isCollapsed || !input.contains(selection.focusNode)) return undefined;
  const rest = document.createRange();
  rest.selectNodeContents(input);
  rest.setStart(selection.focusNode as Node, selection.focusOffset);
  if (rest.toString()) return undefined;
  return /^\/([a-z]*)$/i.exec(input.textContent ?? '')?.[1]?.toLowerCase();
}

/** The commands that a message may begin with. */
export const slashCommandSuggestions: SuggestionSource<SlashCommandEntry> = {
  name: 'slash',
  label: 'chat_slash_label',
  search(input) {
    const written = writtenName(input);
    return written === undefined ? [] : slashCommandTable.filter(({ name }) => name.startsWith(written));
  },
  choose(input, { name }) {
    getSelection()?.selectAllChildren(input);
    pasteCaretAt('text', `/${name} `);
  },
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
