/*
 * Lets the user pick a colour, and optionally an opacity or no colour, from a palette that opens
 * above a small button. Swatches report a colour at once. Dragging in the picker changes only
 * local state, which the chip and the picker display, and the colour is reported when the drag
 * ends. If a text is being typed when the palette opens, the palette leaves the keyboard focus
 * there.
 */
import { ColorPicker, Popover, Tooltip } from '@mantine/core';
import { Ban, Check } from 'lucide-react';
import { type CSSProperties, useState } from 'react';
import { Icon } from '../../renderer/foundation/controls/Icon';
import { translator } from '../../renderer/foundation/text/translator';
import { isTypingIn } from '../isTypingIn';
import styles from './controls.module.css';
import { keepFocus } from './keepFocus';
import { OptionSlider } from './OptionSlider';

interface ColourControlProps {
  /** Decides what the button shows: a ring for the colour of lines, a disc for a fill, and a letter for text. */
  of: 'line' | 'fill' | 'text';
  /** Null for no colour. */
  color: string | null;
  /**
   * Called once per choice: for a click on a swatch or at the end of a drag, but not for the
   * colours in between.
   */
  onChange: (colour: string) => void;
  title: string;
  ariaLabel: string;
  opacity?: number;
  /**
   * The slider appears only if both this and `onOpacityCommit` are passed.
   */
  onOpacityChange?: (opacity: number) => void;
  onOpacityCommit?: () => void;
  allowNone?: boolean;
  onClear?: () => void;
}

/**
 * Each name completes a translation key, for example `clips_editor_colour_teal`, so a new colour
 * needs a matching text. The values are also React keys and must be unique. A swatch counts as
 * selected only if its string equals `color` exactly, so they stay in lower-case hex.
 */
const colours = [
  ['red', '#e5383b'],
  ['orange', '#f77f00'],
  ['yellow', '#ffd60a'],
  ['green', '#2b9348'],
  ['teal', '#0fa3b1'],
  ['blue', '#1a73e8'],
  ['purple', '#7b2cbf'],
  ['pink', '#e0529c'],
  ['black', '#1f2328'],
  ['white', '#ffffff'],
] as const;

export function ColourControl(props: ColourControlProps) {
  const { of, color, onChange, title, ariaLabel, opacity, onOpacityChange, onOpacityCommit, allowNone, onClear } =
    props;
  const [isOpen, setOpen] = useState(false);
  // True when the palette was opened while the user was typing a text. The text then keeps the keyboard focus.
  const [isTyping, setTyping] = useState(false);
  // Colour shown while the user drags in the picker. Only the last colour becomes an undo step.
  const [tried, setTried] = useState<string | null>(null);
  // The dragged colour hides the real one until `choose` clears it. Null remains only if there is
  // no drag and no colour; the chip is then transparent, and the picker starts at white.
  const shown = tried ?? color;
  const chipStyle = { '--colour': shown ?? 'transparent' } as CSSProperties;
  // Clears the dragged colour first, so that the chip follows `color` again, including later
  // changes from outside such as an undo.
  const choose = (colour: string) => {
    setTried(null);
    onChange(colour);
  };
  const toggle = () => {
    // Must be read before the palette opens, because a palette that traps the focus would take it
    // from the text field.
    setTyping(isTypingIn(document.activeElement));
    setOpen(!isOpen);
  };
  // The swatches compare with `color` and not with `shown`, so the check mark stays on the old
  // colour during a drag. In the opacity label, rounding removes floating-point remainders: 0.55
  // is shown as 55%, and a missing opacity counts as 1, or 100%.
  return (
    <Popover
      opened={isOpen}
      onChange={setOpen}
      width={220}
      // The shape is below the options, and the palette would cover it.
      position="top-start"
      trapFocus={!isTyping}
      returnFocus={!isTyping}
      shadow="md"
    >
      <Popover.Target>
        <Tooltip label={title} position="bottom" disabled={isOpen}>
          <button type="button" className={styles.tool} aria-label={ariaLabel} aria-expanded={isOpen} onClick={toggle}>
            <span className={styles.chip} data-of={of} data-none={shown === null || undefined} style={chipStyle} />
          </button>
        </Tooltip>
      </Popover.Target>
      <Popover.Dropdown
        className={styles.palette}
        aria-label={ariaLabel}
        data-editor-controls=""
        onMouseDown={keepFocus}
      >
        <div className={styles.swatches}>
          {colours.map(([name, value]) => (
            <button
              key={value}
              type="button"
              className={styles.swatch}
              style={{ background: value }}
              title={translator.__(`clips_editor_colour_${name}`)}
              aria-label={translator.__(`clips_editor_colour_${name}`)}
              aria-pressed={value === color}
              onClick={() => choose(value)}
            >
              {value === color && <Icon icon={Check} size={14} data-dark={isLight(value) || undefined} />}
            </button>
          ))}
        </div>
        <ColorPicker
          size="xs"
          fullWidth
          format="hex"
          value={shown ?? '#ffffff'}
          saturationLabel={translator.__('clips_editor_colour_shade')}
          hueLabel={translator.__('clips_editor_colour_hue')}
          onChange={setTried}
          onChangeEnd={choose}
        />
        {onOpacityChange && onOpacityCommit && (
          <OptionSlider
            label={translator.__('clips_editor_opacity')}
            ariaLabel={translator.__('clips_editor_opacity')}
            minimum={0}
            maximum={1}
            step={0.05}
            value={opacity ?? 1}
            shown={`${Math.round((opacity ?? 1) * 100)}%`}
            onChange={onOpacityChange}
            onCommit={onOpacityCommit}
          />
        )}
        {allowNone && (
          <button type="button" className={styles.none} aria-pressed={color === null} onClick={onClear}>
            <Icon icon={Ban} size={16} />
            {translator.__('clips_editor_no_fill')}
          </button>
        )}
      </Popover.Dropdown>
    </Popover>
  );
}

/**
 * Marks the swatches, white and yellow, whose check mark gets the `data-dark` attribute. A new
 * light colour in `colours` has to be added here too.
 */
const isLight = (colour: string) => colour === '#ffffff' || colour === '#ffd60a';
