/*
 * Floats a formatting toolbar at the selected text of a Quill editor. The selection and its
 * formats arrive in `state`, and a click either toggles a format in the editor or, for a link,
 * hands over to the parent through `onLink`. Once rendered, the bubble is measured and placed
 * before the browser paints. Escape or scrolling hides it for the current selection only.
 */
import {
  Bold,
  Heading1,
  Heading2,
  Highlighter,
  Italic,
  Link2,
  type LucideIcon,
  Strikethrough,
  Underline,
} from 'lucide-react';
import type Quill from 'quill/core';
import { useLayoutEffect, useRef, useState } from 'react';
import { clamp } from '../../../common/clamp';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import styles from './NoteEditor.module.css';
import { hasFormat, toggleFormat } from './noteCommands';
import { highlightColour } from './noteEditorHelpers';
import type { EditorState } from './useEditorState';

interface BubbleButton {
  label: string;
  icon: LucideIcon;
  format: string;
  /**
   * Tells buttons with the same format apart: both heading buttons set `header`, one to 1 and the
   * other to 2.
   */
  value?: string | number;
}

const floatingToolbarButtons: readonly BubbleButton[] = [
  { label: 'shortcut_fixed_format_bold', icon: Bold, format: 'bold' },
  { label: 'shortcut_fixed_format_italic', icon: Italic, format: 'italic' },
  { label: 'ai_notepad_format_underline', icon: Underline, format: 'underline' },
  { label: 'shortcut_fixed_format_strike', icon: Strikethrough, format: 'strike' },
  { label: 'ai_notepad_format_highlight', icon: Highlighter, format: 'background', value: highlightColour },
  { label: 'ai_notepad_format_heading', icon: Heading1, format: 'header', value: 1 },
  { label: 'ai_notepad_format_subheading', icon: Heading2, format: 'header', value: 2 },
  { label: 'ai_notepad_format_link', icon: Link2, format: 'link' },
];

const GAP = 8;

interface Size {
  width: number;
  height: number;
}

/** Returns the position of the bubble: above the selected text, or below it when there is no room above. */
export function placeBubble(
  selection: { left: number; top: number; bottom: number; width: number },
  bubble: Size,
  container: Size,
): { left: number; top: number } {
  const centred = selection.left + selection.width / 2 - bubble.width / 2;
  // Keeps the bubble inside the container. With a selection at 10 that is 40 wide and a bubble of
  // 200, `centred` is -70 and becomes 0. The inner maximum matters when the bubble is wider than
  // the container: the upper limit is then 0 instead of negative.
  const left = clamp(centred, 0, Math.max(0, container.width - bubble.width));
  const above = selection.top - bubble.height - GAP;
  // With a selection from 30 to 50 and a bubble 32 high, `above` is -10, so the bubble goes below,
  // at 58.
  return { left, top: above < 0 ? selection.bottom + GAP : above };
}

interface FormattingBubbleProps {
  editor: Quill;
  state: EditorState;
  onLink: () => void;
}

export function FormattingBubble({ editor, state, onLink }: FormattingBubbleProps) {
  const bubble = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<{ left: number; top: number } | null>(null);
  // Holds the key of the selection for which the bubble was hidden, so a different selection shows
  // it again without a reset.
  const [dismissed, setDismissed] = useState('');
  const { selection, formats, isInTitle } = state;
  // Three characters from index 5 give "5-3". A mere cursor has length 0 and gives the empty key,
  // which never shows the bubble.
  const key = selection?.length ? `${selection.index}-${selection.length}` : '';
  const isShown = key !== '' && key !== dismissed;

  useLayoutEffect(() => {
    const bounds = isShown && selection ? editor.getBounds(selection) : null;
    const { current } = bubble;
    if (!bounds || !current) return;
    const { clientWidth: width, clientHeight: height } = editor.container;
    setPlace(placeBubble(bounds, { width: current.offsetWidth, height: current.offsetHeight }, { width, height }));
  }, [editor, selection, isShown]);

  useLayoutEffect(() => {
    if (!isShown) return;
    const ending = new AbortController();
    const { signal } = ending;
    const hide = () => setDismissed(key);
    const onKey = (event: KeyboardEvent) => event.key === 'Escape' && hide();
    editor.root.addEventListener('keydown', onKey, { signal });
    // Scroll events of inner elements don't bubble, so only a capturing listener on the window
    // notices them all.
    addEventListener('scroll', hide, { capture: true, passive: true, signal });
    return () => ending.abort();
  }, [editor, isShown, key]);

  if (!isShown) return null;
  return (
    <div
      ref={bubble}
      role="toolbar"
      aria-label={translator.__('ai_notepad_text_formatting')}
      className={styles.bubble}
      style={place ?? { visibility: 'hidden' }}
      onMouseDown={(event) => event.preventDefault()}
    >
      {floatingToolbarButtons.map(({ label, icon, format, value }) => (
        <button
          key={label}
          type="button"
          title={translator.__(label)}
          aria-label={translator.__(label)}
          aria-pressed={hasFormat(formats, format, value)}
          disabled={format === 'header' && (isInTitle || Boolean(formats.table))}
          onClick={() => (format === 'link' ? onLink() : toggleFormat(editor, format, value))}
        >
          <Icon icon={icon} size={16} />
        </button>
      ))}
    </div>
  );
}
