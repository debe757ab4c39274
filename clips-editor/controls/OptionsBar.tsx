/*
 * Draws a row of controls for annotation options, where a list of keys decides which groups
 * appear. Values come from the model and edits go straight back through its callbacks, so the row
 * keeps no state of its own. Accessible names are built here for the plain controls, while the
 * time range and magnifier groups receive the naming function and build their own. The wrapper
 * handles mouse presses for the whole row, so that choosing an option doesn't interrupt a text
 * that is being typed.
 */
import { fillTemplate } from '../../renderer/foundation/text/fillTemplate';
import { translator } from '../../renderer/foundation/text/translator';
import type { FontStyle } from '../model/annotation';
import { fontFamilies, fontSizes, fontStyles, type OptionKey, strokeWidths } from '../model/options';
import { ColourControl } from './ColourControl';
import styles from './controls.module.css';
import type { EditorOptionsModel } from './EditorOptionsModel';
import { keepFocus } from './keepFocus';
import { MagnifierControls } from './MagnifierControls';
import { OptionSelect } from './OptionSelect';
import { TimeRangeFields } from './TimeRangeFields';
import { WidthSelect } from './WidthSelect';

export type { EditorOptionsModel };

interface OptionsBarProps {
  /**
   * The order of the keys has no effect, because the markup below fixes the order of the groups.
   * An empty list hides the bar.
   */
  keys: readonly OptionKey[];
  model: EditorOptionsModel;
  /**
   * Part of the IDs of the controls. If it is `selection`, their accessible names mention the selection too, for
   * example "Font (selection)".
   */
  scope: string;
  className?: string | undefined;
  ariaLabel: string;
}

/** Options of the selected annotations, or of the text being typed. */
export function OptionsBar({ keys, model, scope, className = '', ariaLabel }: OptionsBarProps) {
  // Without this, an empty group would remain, and screen readers could still announce its name.
  if (keys.length === 0) return null;
  const shows = (key: OptionKey) => keys.includes(key);
  // Expects text that is already translated. With the scope `selection`, "Font" becomes "Font
  // (selection)". With another scope, it stays "Font".
  const nameOf = (name: string) => (scope === 'selection' ? fillTemplate('clips_editor_of_selection', { name }) : name);
  // Expects a translation key, unlike `nameOf`. Mixing up the two would show a raw key or look up
  // a translated text.
  const named = (key: string) => nameOf(translator.__(key));
  const weight = translator.__('clips_editor_border_weight');
  // Builds the props that the three font lists share. The scope `selection` and the tip
  // `font-size` give the tip key `selection-font-size`. Values are strings here, as in the DOM, so
  // the font size is converted on the way in and out: 14 becomes "14" for the list, and a choice
  // of "14" reaches the model as 14.
  const font = (key: string, tip: string, value: string, onChange: (value: string) => void) => ({
    tipKey: `${scope}-${tip}`,
    label: translator.__(key),
    ariaLabel: named(key),
    value,
    onChange,
  });
  // The single key `font` brings three lists: family, size and style.
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is meant for forms
    <div
      role="group"
      className={`${styles.options} ${className}`}
      aria-label={ariaLabel}
      data-editor-controls=""
      onMouseDown={keepFocus}
    >
      {shows('stroke') && (
        <ColourControl
          of="line"
          color={model.strokeColor}
          onChange={model.onStrokeColor}
          title={model.strokeTitle}
          ariaLabel={named('clips_editor_stroke_colour')}
        />
      )}
      {shows('strokeWidth') && (
        <WidthSelect
          value={model.strokeWidth}
          options={strokeWidths}
          onChange={model.onStrokeWidth}
          title={weight}
          ariaLabel={nameOf(weight)}
          tipKey={`${scope}-width`}
        />
      )}
      {shows('fill') && (
        <ColourControl
          of="fill"
          color={model.fillColor}
          onChange={model.onFillColor}
          title={model.fillTitle}
          ariaLabel={named('clips_editor_fill_colour')}
          opacity={model.fillOpacity}
          onOpacityChange={model.onFillOpacity}
          onOpacityCommit={model.onFillOpacityCommit}
          allowNone
          onClear={() => model.onFillColor(null)}
        />
      )}
      {shows('fontColor') && (
        <ColourControl
          of="text"
          color={model.fontColor}
          onChange={model.onFontColor}
          title={translator.__('clips_editor_text_colour')}
          ariaLabel={named('clips_editor_font_colour')}
        />
      )}
      {shows('font') && (
        <>
          <OptionSelect {...font('clips_editor_font', 'font-family', model.fontFamily, model.onFontFamily)}>
            {fontFamilies.map(({ label, value }) => (
              <option key={value} value={value} style={{ fontFamily: value }}>
                {translator.__(label)}
              </option>
            ))}
          </OptionSelect>
          <OptionSelect
            {...font('clips_editor_font_size', 'font-size', String(model.fontSize), (size) =>
              model.onFontSize(Number(size)),
            )}
          >
            {fontSizes.map((size) => (
              <option key={size} value={size}>
                {size}
              </option>
            ))}
          </OptionSelect>
          <OptionSelect
            {...font('clips_editor_font_style', 'font-style', model.fontStyle, (style) =>
              model.onFontStyle(style as FontStyle),
            )}
          >
            {fontStyles.map(({ label, value }) => (
              <option key={value} value={value}>
                {translator.__(label)}
              </option>
            ))}
          </OptionSelect>
        </>
      )}
      {shows('timeRange') && <TimeRangeFields model={model} nameOf={nameOf} />}
      {shows('magnifier') && <MagnifierControls model={model} scope={scope} nameOf={nameOf} />}
    </div>
  );
}
