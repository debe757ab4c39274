/*
 * Shows a floating options panel beside the text box being typed in or, failing that, beside the
 * selected annotations, and renders nothing when there are no bounds for either. Values pass
 * through two layers: a tool model supplies the handlers, then a text box or selection model
 * replaces the values on display. Single choices end the current undo run before they edit the
 * document, while slider changes extend a run until the slider is released.
 */
import { translator } from '../../renderer/foundation/text/translator';
import { FloatingOptions } from '../controls/FloatingOptions';
import { selectionBounds } from '../draw/hitTest';
import { type StageScale, toDisplay } from '../draw/SelectionHandles';
import type { Annotation } from '../model/annotation';
import { type OptionKey, optionKeysFor } from '../model/options';
import type { EditorTool } from '../model/toolBar';
import { useUndoGroup } from '../model/useUndoGroup';
import {
  applyOption,
  type OptionChange,
  selectionOptionsModel,
  textBoxOptionsModel,
  toolOptionsModel,
} from './imageOptionsModel';
import type { DrawingSettings } from './useDrawingSettings';
import { type ImageDocument, mapAnnotations } from './useImageDocument';
import type { ImageLayout } from './useImageLayout';
import type { TextBoxControl } from './useTextBox';

interface SelectionOptionsProps {
  document: ImageDocument;
  tool: EditorTool;
  settings: DrawingSettings;
  changeSettings: (changes: Partial<DrawingSettings>) => void;
  selected: readonly Annotation[];
  typing: TextBoxControl;
  layout: ImageLayout;
  stageScale: StageScale;
}

const textBoxKeys: OptionKey[] = ['stroke', 'fill', 'fontColor', 'font'];

/** Options beside the selected annotations, or beside the text being typed. */
export function SelectionOptions(props: SelectionOptionsProps) {
  const { document, tool, settings, changeSettings, selected, typing, layout, stageScale } = props;
  const { textBox } = typing;
  const ids = selected.map(({ id }) => id);
  // Must stay above the early return, because React needs the same hooks in the same order on each
  // render.
  const run = useUndoGroup(document.snapshot, ids.join());
  const bounds = textBox?.box ?? selectionBounds(selected, stageScale.markScale);
  if (!bounds) return null;

  const toolModel = toolOptionsModel({
    tool,
    settings,
    selected,
    isTyping: textBox !== null,
    changeSettings,
    restyleTextBox: typing.restyle,
    changeSelected(change: OptionChange) {
      // Closes a slider run that is still open, so that this change doesn't become part of it.
      run.end();
      document.change((now) => mapAnnotations(now, ids, (one) => applyOption(one, change)));
    },
    changeSelectedLive(change: OptionChange) {
      // applyOption returns the same object when it changes nothing, so this identity check finds
      // out whether the slider affects the selection at all. Without it, a change without effect
      // would still continue the run.
      if (!selected.some((one) => applyOption(one, change) !== one)) return;
      run.goOn();
      document.changeLive((now) => mapAnnotations(now, ids, (one) => applyOption(one, change)));
    },
    endRun: run.end,
  });
  const { image, stage } = layout;
  // The converted bounds are relative to the image, so the image's own offset on the stage is
  // added below.
  const shown = toDisplay(bounds, stageScale);
  const top = image.y + shown.y;
  return (
    <FloatingOptions
      key={textBox ? 'text' : ids.join()}
      anchor={{ centerX: image.x + shown.x + shown.width / 2, top, bottom: top + shown.height }}
      stageWidth={stage.width}
      stageHeight={stage.height}
      keys={textBox ? textBoxKeys : optionKeysFor(selected)}
      model={
        textBox
          ? textBoxOptionsModel(toolModel, textBox, settings.textFillOpacity)
          : selectionOptionsModel(toolModel, selected)
      }
      ariaLabel={translator.__(textBox ? 'clips_editor_text_options' : 'clips_editor_selection_options')}
    />
  );
}
