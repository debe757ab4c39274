/*
 * Translates between the fields of annotations and the values and handlers of the options panel.
 * In one direction, a change is applied to an annotation according to its kind, and the same
 * object comes back when nothing changes, so that callers can detect this by identity. In the
 * other, a base model takes its values from the drawing settings, with handlers that update the
 * settings, the text being typed and the selected annotations. The models for a selection and for
 * a text box keep those handlers and replace only the values shown.
 */
import { translator } from '../../renderer/foundation/text/translator';
import type { EditorOptionsModel } from '../controls/EditorOptionsModel';
import type { Annotation, AnnotationKind, FontStyle, LensShape } from '../model/annotation';
import { clampZoom, defaultFontFamily, defaultStrokeWidth } from '../model/editorDefaults';
import type { EditorTool } from '../model/toolBar';
import type { DrawingSettings } from './useDrawingSettings';
import type { TextBox, TextBoxStyle } from './useTextBox';

/**
 * The option name decides the type of the value, so a switch on it narrows both. A fill also
 * brings an opacity, which is used only for annotations that don't have one yet.
 */
export type OptionChange =
  | { option: 'stroke'; value: string }
  | { option: 'strokeWidth'; value: number }
  | { option: 'fill'; value: string | null; opacity: number }
  | { option: 'fillOpacity'; value: number }
  | { option: 'fontColor'; value: string }
  | { option: 'fontFamily'; value: string }
  | { option: 'fontSize'; value: number }
  | { option: 'fontStyle'; value: FontStyle }
  | { option: 'zoom'; value: number }
  | { option: 'lens'; value: LensShape };

/**
 * Removes the keys entirely instead of setting them to undefined, so checks with the in operator
 * no longer find them. The order of the other keys stays the same. The cast is needed because
 * Object.fromEntries loses the annotation's type.
 */
function without<Kind extends Annotation>(annotation: Kind, ...fields: string[]): Kind {
  const isLeft = ([name]: [string, unknown]) => !fields.includes(name);
  return Object.fromEntries(Object.entries(annotation).filter(isLeft)) as unknown as Kind;
}

function applyStroke(annotation: Annotation, colour: string): Annotation {
  if (annotation.kind === 'blur') return annotation;
  if (annotation.kind === 'magnifier') return { ...annotation, borderColor: colour };
  if (annotation.kind !== 'text') return { ...annotation, color: colour };
  // A text's color field is its font colour, so the stroke goes to the border instead. A text
  // without a border width gets the default one along with the colour, and an existing width is
  // kept: a border of 3 stays 3.
  return { ...annotation, borderColor: colour, borderWidth: annotation.borderWidth ?? defaultStrokeWidth };
}

function applyStrokeWidth(annotation: Annotation, width: number): Annotation {
  // A text without a border colour has no visible border, so the width is ignored until a stroke
  // colour has been set.
  if (annotation.kind === 'text') return annotation.borderColor ? { ...annotation, borderWidth: width } : annotation;
  if (annotation.kind === 'magnifier') return { ...annotation, borderWidth: width };
  // Kinds without this field, such as a step, come back unchanged instead of gaining a field they
  // don't have.
  return 'strokeWidth' in annotation ? { ...annotation, strokeWidth: width } : annotation;
}

function applyToText(annotation: Annotation, change: OptionChange): Annotation {
  if (annotation.kind !== 'text') return annotation;
  switch (change.option) {
    case 'fontColor':
      return { ...annotation, color: change.value };
    case 'fontSize':
      return { ...annotation, fontSize: change.value };
    case 'fontFamily':
      // The default font is stored as a missing field. selectionOptionsModel relies on this and
      // shows the default when the field is absent. The normal font style is handled in the same
      // way.
      if (change.value === defaultFontFamily) return without(annotation, 'fontFamily');
      return { ...annotation, fontFamily: change.value };
    case 'fontStyle':
      return change.value === 'normal' ? without(annotation, 'fontStyle') : { ...annotation, fontStyle: change.value };
    default:
      return annotation;
  }
}

function withOption(annotation: Annotation, change: OptionChange): Annotation {
  const { kind } = annotation;
  switch (change.option) {
    case 'stroke':
      return applyStroke(annotation, change.value);
    case 'strokeWidth':
      return applyStrokeWidth(annotation, change.value);
    case 'fill': {
      if (kind !== 'rect' && kind !== 'circle' && kind !== 'text') return annotation;
      // The opacity goes with the colour, so a later fill starts again with the opacity that its
      // change supplies.
      if (change.value === null) return without(annotation, 'fillColor', 'fillOpacity');
      // An opacity that is already set wins. A rectangle at 0.5 keeps 0.5 when its colour changes,
      // while an unfilled one takes the opacity from the change, such as 0.35.
      return { ...annotation, fillColor: change.value, fillOpacity: annotation.fillOpacity ?? change.opacity };
    }
    case 'fillOpacity':
      // Without a fill colour, the opacity would have nothing to act on, so the annotation is left
      // as it is.
      return 'fillColor' in annotation && annotation.fillColor
        ? { ...annotation, fillOpacity: change.value }
        : annotation;
    case 'zoom':
      return kind === 'magnifier' ? { ...annotation, zoom: change.value } : annotation;
    case 'lens':
      return kind === 'magnifier' ? { ...annotation, shape: change.value } : annotation;
    case 'fontColor':
      // A step keeps its font colour in a field of its own, because its color field takes the
      // stroke. For a text, it is the color field that holds the font colour.
      return kind === 'step' ? { ...annotation, fontColor: change.value } : applyToText(annotation, change);
    default:
      return applyToText(annotation, change);
  }
}

/**
 * Returns the annotation with the changed option. If the annotation doesn't have this option, or already has this value,
 * returns the same object.
 */
export function applyOption(annotation: Annotation, change: OptionChange): Annotation {
  const next = withOption(annotation, change);
  // Compares by content, including the order of the keys. Overwriting a field through a spread
  // keeps its position, so setting the same value again gives equal strings and the original
  // object is returned.
  return JSON.stringify(next) === JSON.stringify(annotation) ? annotation : next;
}

interface OptionsContext {
  tool: EditorTool;
  settings: DrawingSettings;
  selected: readonly Annotation[];
  isTyping: boolean;
  changeSettings: (changes: Partial<DrawingSettings>) => void;
  /** Changes the style of the text being typed. Does nothing if the user isn't typing. */
  restyleTextBox: (changes: Partial<TextBoxStyle>) => void;
  changeSelected: (change: OptionChange) => void;
  /**
   * Changes the selected annotations while the user drags a slider. All changes until `endRun` are a single undo step.
   */
  changeSelectedLive: (change: OptionChange) => void;
  /**
   * Ends the series of live changes. Without this call, later slider movements could join the same
   * undo step.
   */
  endRun: () => void;
}

/**
 * Builds the base model. The values shown depend on the active tool alone, but the handlers also
 * consider the selected annotations and the text being typed. Each handler first updates the
 * settings, which new annotations use, and then the annotations that already exist.
 */
export function toolOptionsModel(context: OptionsContext): EditorOptionsModel {
  const { tool, settings, selected, changeSettings, restyleTextBox, changeSelected, changeSelectedLive } = context;
  // True when the user is changing the options of this kind of annotation: its tool is active, one is selected, or the
  // user is typing a text.
  const involves = (kind: AnnotationKind) =>
    tool === kind || selected.some((one) => one.kind === kind) || (kind === 'text' && context.isTyping);
  const isHighlight = tool === 'highlight';
  const isText = tool === 'text';
  const textStroke = isText ? settings.textBorderColor : settings.strokeColor;
  const textStrokeTitle = isText ? 'clips_editor_text_border_colour' : 'clips_editor_stroke_title';
  return {
    strokeColor: isHighlight ? settings.highlighterColor : textStroke,
    strokeTitle: translator.__(isHighlight ? 'clips_editor_highlighter_colour' : textStrokeTitle),
    strokeWidth: settings.strokeWidth,
    fillColor: isText ? settings.textFill : settings.shapeFill,
    fillOpacity: isText ? settings.textFillOpacity : settings.shapeFillOpacity,
    fillTitle: translator.__(isText ? 'clips_editor_text_fill' : 'clips_editor_shape_fill'),
    fontColor: settings.fontColor,
    fontFamily: settings.fontFamily,
    fontSize: settings.fontSize,
    fontStyle: settings.fontStyle,
    magnifierZoom: settings.magnifierZoom,
    magnifierShape: settings.magnifierShape,
    timeStart: 0,
    timeEnd: 0,
    timeMax: 0,
    // An image has no time range, so these handlers do nothing and the time values above are 0.
    onTimeRange() {},
    onTimeRangeCommit() {},
    onStrokeColor(value) {
      // The first two cases can both apply: with a highlight and a text selected, both of their
      // settings change. The general stroke colour changes only if neither is involved, so
      // selecting a rectangle together with a text leaves it alone.
      if (involves('highlight')) changeSettings({ highlighterColor: value });
      if (involves('text')) {
        changeSettings({ textBorderColor: value });
        restyleTextBox({ borderColor: value });
      }
      if (!involves('highlight') && !involves('text')) changeSettings({ strokeColor: value });
      changeSelected({ option: 'stroke', value });
    },
    onStrokeWidth(value) {
      changeSettings({ strokeWidth: value });
      changeSelected({ option: 'strokeWidth', value });
    },
    onFillColor(value) {
      // An involved text takes precedence, so the fill for new shapes stays the same even if a
      // rectangle is selected too. The selected rectangle itself still changes.
      if (involves('text')) {
        changeSettings({ textFill: value });
        restyleTextBox({ fillColor: value });
      } else changeSettings({ shapeFill: value });
      changeSelected({ option: 'fill', value, opacity: settings.shapeFillOpacity });
    },
    onFillOpacity(value) {
      if (involves('text')) {
        changeSettings({ textFillOpacity: value });
        restyleTextBox({ fillOpacity: value });
      } else changeSettings({ shapeFillOpacity: value });
      // A slider sends many values during one drag, so these go through the live path, and the
      // commit handler below ends the run.
      changeSelectedLive({ option: 'fillOpacity', value });
    },
    onFillOpacityCommit: context.endRun,
    onFontColor(value) {
      changeSettings({ fontColor: value });
      // The text box calls its font colour color, like the text annotation that it becomes.
      restyleTextBox({ color: value });
      changeSelected({ option: 'fontColor', value });
    },
    onFontFamily(value) {
      changeSettings({ fontFamily: value });
      restyleTextBox({ fontFamily: value });
      changeSelected({ option: 'fontFamily', value });
    },
    onFontSize(value) {
      changeSettings({ fontSize: value });
      restyleTextBox({ fontSize: value });
      changeSelected({ option: 'fontSize', value });
    },
    onFontStyle(value) {
      changeSettings({ fontStyle: value });
      restyleTextBox({ fontStyle: value });
      changeSelected({ option: 'fontStyle', value });
    },
    onMagnifierZoom(value) {
      // Limited once, before both uses, so the setting and the selected magnifiers get the same
      // zoom.
      const zoom = clampZoom(value);
      changeSettings({ magnifierZoom: zoom });
      changeSelectedLive({ option: 'zoom', value: zoom });
    },
    onMagnifierZoomCommit: context.endRun,
    onMagnifierShape(value) {
      changeSettings({ magnifierShape: value });
      changeSelected({ option: 'lens', value });
    },
  };
}

/** Shows the options of the selected annotations. If their values differ, shows those of the first annotation. */
export function selectionOptionsModel(
  toolModel: EditorOptionsModel,
  selected: readonly Annotation[],
): EditorOptionsModel {
  // Skips annotations that don't have the value. With a blur and then a red rectangle selected,
  // the stroke colour shown is red, although the blur comes first.
  const first = <Value>(read: (annotation: Annotation) => Value | undefined): Value | undefined => {
    for (const annotation of selected) {
      const value = read(annotation);
      if (value !== undefined) return value;
    }
  };
  const ofKind = <Kind extends AnnotationKind>(...kinds: Kind[]) =>
    selected.find((one): one is Extract<Annotation, { kind: Kind }> => kinds.includes(one.kind as Kind));
  // The first annotation that can have a fill decides. If it has none, the panel shows no fill
  // instead of falling back to the colour in the settings.
  const filled = ofKind('rect', 'circle', 'text');
  const text = ofKind('text');
  const lens = ofKind('magnifier');
  return {
    ...toolModel,
    strokeColor:
      first((one) =>
        'borderColor' in one || one.kind === 'text' ? one.borderColor : 'color' in one ? one.color : undefined,
      ) ?? toolModel.strokeColor,
    strokeWidth:
      first((one) => {
        // Yields false for kinds without a width. The check below turns this into undefined, so
        // that the search goes on to the next annotation.
        const width =
          one.kind === 'text' || one.kind === 'magnifier' ? one.borderWidth : 'strokeWidth' in one && one.strokeWidth;
        return typeof width === 'number' ? width : undefined;
      }) ?? toolModel.strokeWidth,
    fillColor: filled ? (filled.fillColor ?? null) : toolModel.fillColor,
    fillOpacity: filled?.fillOpacity ?? toolModel.fillOpacity,
    fontColor:
      first((one) => (one.kind === 'text' ? one.color : one.kind === 'step' ? one.fontColor : undefined)) ??
      toolModel.fontColor,
    ...(text && {
      fontFamily: text.fontFamily ?? defaultFontFamily,
      fontSize: text.fontSize,
      fontStyle: text.fontStyle ?? 'normal',
    }),
    ...(lens && { magnifierZoom: lens.zoom, magnifierShape: lens.shape }),
  };
}

/**
 * Shows the style of the text being typed. A missing border colour falls back to the tool model
 * and a missing opacity to the given one, but the fill colour is taken as it is, so a box without
 * a fill is shown without one.
 */
export function textBoxOptionsModel(toolModel: EditorOptionsModel, box: TextBox, opacity: number): EditorOptionsModel {
  return {
    ...toolModel,
    strokeColor: box.borderColor ?? toolModel.strokeColor,
    fillColor: box.fillColor,
    fillOpacity: box.fillOpacity ?? opacity,
    fontColor: box.color,
    fontFamily: box.fontFamily,
    fontSize: box.fontSize,
    fontStyle: box.fontStyle,
  };
}
