import { pasteCaretAt } from '../input/caret';
import { selectBeforeCaret, textBeforeCaret } from '../input/textAtCaret';
import type { SuggestionSource } from '../input/useInlineSuggestions';
import styles from './emojiShortcodeSuggestions.module.css';
import { type EmojiHit, findEmojiByShortcode, searchEmojiShortcodes } from './findEmojiByShortcode';

const OPEN = /(?:^|[\s(]):([a-z\d_+-]{2,30})$/i;
const COMPLETED = /(?:^|[\s(]):([a-z\d_+-]{2,30}):$/i;
/**
 * Length of the longest possible emoji code such as :smile:, plus the character before it. Only this part of the text
 * before the caret is searched.
 */
const LONGEST = 33;

const tailAtCaret = (input: HTMLElement) => textBeforeCaret(input)?.slice(-LONGEST);

function replaceShortcode(length: number, emoji: EmojiHit): void {
  selectBeforeCaret(length);
  pasteCaretAt('text', emoji.native);
}

/** Replaces a complete shortcode such as :smile: with its emoji, and suggests emoji for an incomplete one. */
export const emojiShortcodeSuggestions: SuggestionSource<EmojiHit> = {
  name: 'emoji',
  label: 'chat_add_emoji',
  search(input) {
    const text = tailAtCaret(input);
    if (!text) return [];
    const completed = COMPLETED.exec(text)?.[1];
    const emoji = completed && findEmojiByShortcode(completed);
    if (emoji) {
      replaceShortcode(completed.length + 2, emoji);
      return [];
    }
    const begun = OPEN.exec(text)?.[1];
    return begun ? searchEmojiShortcodes(begun) : [];
  },
  choose(input, emoji) {
    const begun = OPEN.exec(tailAtCaret(input) ?? '')?.[1];
    if (begun) replaceShortcode(begun.length + 1, emoji);
  },
  toRow: ({ id, native, name }) => ({
    key: id,
    title: name,
    content: (
      <>
        <span className={styles.glyph} aria-hidden="true">
          {native}
        </span>
        :{id}:
      </>
    ),
  }),
};
