import { type KeyboardEvent, useEffect, useEffectEvent, useRef } from 'react';
import { clamp } from '../../../common/clamp';
import { log } from '../../foundation/log/log';
import { translator } from '../../foundation/text/translator';
import { DARK_CLASS } from '../../foundation/theme/popupTheme';
import { emojiCatalogue, loadEmojiData } from '../emoji/emojiData';
import styles from './EmojiPickerPanel.module.css';

export interface PickedEmoji {
  /** The emoji character. */
  native: string;
}

interface PanelProps {
  show: boolean;
  onEmojiSelect: (emoji: PickedEmoji) => void;
  autoFocus?: boolean;
  /** Called on Escape. Should close the picker and move keyboard focus, for example to the button that opened it. */
  onLeave: () => void;
}

/**
 * Maps the picker's CSS variables to those of the app. The picker needs colors as three numbers, for example 255, 0, 0.
 */
const colours = {
  '--rgb-accent': '--accent-text',
  '--rgb-background': '--surface-raised',
  '--rgb-color': '--text',
  '--rgb-input': '--surface',
};

function dress(place: HTMLElement): void {
  for (const [name, colour] of Object.entries(colours)) {
    // The browser converts a color in any format to red, green and blue values from 0 to 1.
    place.style.color = `color(from var(${colour}) srgb r g b)`;
    const numbers = getComputedStyle(place)
      .color.match(/^color\(srgb (\S+) (\S+) ([^\s)]+)/)
      ?.slice(1);
    const parts = numbers?.map((part) => Math.round(255 * clamp(Number(part), 0, 1)));
    if (parts) place.style.setProperty(name, parts.join(', '));
  }
  place.style.color = '';
}

const groups = [
  ...['frequent', 'people', 'nature', 'foods', 'activity', 'places'],
  ...['objects', 'symbols', 'flags', 'search'],
];

/** Translated texts for the emoji picker, keyed by its own names for them. */
const pickerTexts = () => ({
  search: translator.__('emoji_search'),
  categories: Object.fromEntries(groups.map((group) => [group, translator.__(`emoji_group_${group}`)])),
});

function EmojiPicker({ onEmojiSelect, autoFocus, onLeave }: Omit<PanelProps, 'show'>) {
  const place = useRef<HTMLDivElement>(null);
  const select = useEffectEvent(onEmojiSelect);
  const takesFocus = useEffectEvent(() => autoFocus === true);
  useEffect(() => {
    const parent = place.current as HTMLDivElement;
    let isShown = true;
    const draw = async () => {
      const [{ Picker }] = await Promise.all([import('emoji-mart'), loadEmojiData()]);
      const data = emojiCatalogue()?.data;
      if (!isShown || !data) return;
      dress(parent);
      // The constructor adds the picker to `parent`, so the new object isn't needed.
      new Picker({
        parent,
        data,
        i18n: pickerTexts(),
        onEmojiSelect: (emoji: PickedEmoji) => select(emoji),
        autoFocus: takesFocus(),
        previewPosition: 'none',
        skinTonePosition: 'none',
        theme: document.body.classList.contains(DARK_CLASS) ? 'dark' : 'light',
      });
    };
    draw().catch((failure) => log.error('[composer/emoji-picker]', failure));
    return () => {
      isShown = false;
      parent.replaceChildren();
    };
  }, []);
  // Escape must be handled in the capture phase. Otherwise, the picker's search field would clear itself or lose focus,
  // and not pass the key on.
  const leaveByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    onLeave();
  };
  // If the picker is in a dialog, Escape must close only the picker and not the dialog.
  return <div ref={place} className={styles.place} data-mantine-escape-popover onKeyDownCapture={leaveByKey} />;
}

export function EmojiPickerPanel({ show, ...picker }: PanelProps) {
  return show && <EmojiPicker {...picker} />;
}
