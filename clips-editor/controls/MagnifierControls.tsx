/*
 * Offers the zoom slider and the lens shape buttons for a magnifier. It keeps no state: values
 * come from the model, and changes go back through its callbacks, where the zoom reports each
 * movement and then a commit on release.
 */
import { translator } from '../../renderer/foundation/text/translator';
import { maximumZoom, minimumZoom } from '../model/editorDefaults';
import { lensShapes } from '../model/options';
import styles from './controls.module.css';
import type { EditorOptionsModel } from './EditorOptionsModel';
import { OptionSlider } from './OptionSlider';
import { ToolButton } from './ToolButton';

interface MagnifierControlsProps {
  model: EditorOptionsModel;
  /**
   * Becomes part of each tip key, as in `selection-lens-…`, which keeps the keys of two option
   * bars apart if their scopes differ.
   */
  scope: string;
  nameOf: (name: string) => string;
}

export function MagnifierControls({ model, scope, nameOf }: MagnifierControlsProps) {
  const { magnifierZoom: zoom, magnifierShape } = model;
  // Whole zoom levels are shown without decimals and the half steps with one, so 2 gives `2×` and
  // 2.5 gives `2.5×`.
  return (
    <>
      <OptionSlider
        label={translator.__('clips_editor_zoom')}
        ariaLabel={nameOf(translator.__('clips_editor_zoom_level'))}
        minimum={minimumZoom}
        maximum={maximumZoom}
        step={0.5}
        value={zoom}
        shown={`${Number.isInteger(zoom) ? zoom : zoom.toFixed(1)}×`}
        onChange={model.onMagnifierZoom}
        onCommit={model.onMagnifierZoomCommit}
      />
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is meant for forms */}
      <div role="group" className={styles.choices} aria-label={nameOf(translator.__('clips_editor_lens'))}>
        {lensShapes.map(({ label, value }) => (
          <ToolButton
            key={value}
            tipKey={`${scope}-lens-${value}`}
            label={translator.__(label)}
            className={styles.tool}
            ariaPressed={value === magnifierShape}
            onClick={() => model.onMagnifierShape(value)}
          >
            <span className={styles.lens} data-shape={value} />
          </ToolButton>
        ))}
      </div>
    </>
  );
}
