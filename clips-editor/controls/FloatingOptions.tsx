import { useLayoutEffect, useRef, useState } from 'react';
import { clamp } from '../../common/clamp';
import type { OptionKey } from '../model/options';
import styles from './controls.module.css';
import { type EditorOptionsModel, OptionsBar } from './OptionsBar';

/**
 * Position of the selected annotations or the text being typed, in display pixels of the element that contains the
 * options.
 */
interface OptionsAnchor {
  centerX: number;
  top: number;
  bottom: number;
}

interface Size {
  width: number;
  height: number;
}

interface FloatingOptionsProps {
  anchor: OptionsAnchor;
  stageWidth: number;
  stageHeight: number;
  keys: readonly OptionKey[];
  model: EditorOptionsModel;
  ariaLabel: string;
}

/** In pixels. Leaves room for the rotation handle above a selected box. */
const GAP_ABOVE = 38;
const GAP_BELOW = 12;

/** Places the options bar above the selection, or below it if there is no room. */
export function placeOptions(anchor: OptionsAnchor, panel: Size, stage: Size): { left: number; top: number } {
  const above = anchor.top - GAP_ABOVE - panel.height;
  const below = anchor.bottom + GAP_BELOW;
  const goesBelow = above < 0 && below + panel.height <= stage.height;
  const within = (place: number, room: number) => clamp(place, 0, Math.max(0, room));
  return {
    left: within(anchor.centerX - panel.width / 2, stage.width - panel.width),
    top: within(goesBelow ? below : above, stage.height - panel.height),
  };
}

/**
 * Options beside the selected annotations. Pass a `key` that changes with the selection. Otherwise, the options would
 * keep the state from the previous selection.
 */
export function FloatingOptions(props: FloatingOptionsProps) {
  const { anchor, stageWidth, stageHeight, keys, model, ariaLabel } = props;
  const panel = useRef<HTMLDivElement>(null);
  const [size, setSize] = useState<Size | null>(null);
  const isEmpty = keys.length === 0;
  useLayoutEffect(() => {
    const element = isEmpty ? null : panel.current;
    if (!element) return;
    const measure = () => setSize({ width: element.offsetWidth, height: element.offsetHeight });
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [isEmpty]);
  if (isEmpty) return null;
  const place = size && placeOptions(anchor, size, { width: stageWidth, height: stageHeight });
  return (
    <div
      ref={panel}
      className={styles.floating}
      style={place ?? { left: 0, top: 0, visibility: 'hidden' }}
      data-editor-controls=""
    >
      <OptionsBar keys={keys} model={model} scope="selection" ariaLabel={ariaLabel} />
    </div>
  );
}
