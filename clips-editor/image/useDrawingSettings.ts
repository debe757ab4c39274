/*
 * Holds the drawing settings of the editor in React state, starting from the editor's defaults. A
 * caller passes only the fields that change, and they are merged into the current settings.
 * Nothing is stored here, so a newly mounted component starts from the defaults again.
 */
import { useCallback, useState } from 'react';
import type { FontStyle, LensShape } from '../model/annotation';
import {
  defaultFontColour,
  defaultFontFamily,
  defaultHighlighterColour,
  defaultStepRadius,
  defaultStrokeColour,
  defaultStrokeWidth,
  defaultTextFill,
  defaultZoom,
} from '../model/editorDefaults';

/** Colours, widths and fills of new annotations. */
export interface DrawingSettings {
  strokeColor: string;
  highlighterColor: string;
  strokeWidth: number;
  shapeFill: string | null;
  /**
   * Separate from the fill colour, so it keeps its value while `shapeFill` is null.
   */
  shapeFillOpacity: number;
  textBorderColor: string;
  textFill: string | null;
  textFillOpacity: number;
  fontColor: string;
  fontFamily: string;
  fontSize: number;
  fontStyle: FontStyle;
  stepRadius: number;
  magnifierZoom: number;
  magnifierShape: LensShape;
}

export const defaultDrawingSettings: DrawingSettings = {
  strokeColor: defaultStrokeColour,
  highlighterColor: defaultHighlighterColour,
  strokeWidth: defaultStrokeWidth,
  shapeFill: null,
  shapeFillOpacity: 0.35,
  textBorderColor: defaultStrokeColour,
  textFill: defaultTextFill,
  textFillOpacity: 1,
  fontColor: defaultFontColour,
  fontFamily: defaultFontFamily,
  fontSize: 24,
  fontStyle: 'normal',
  stepRadius: defaultStepRadius,
  magnifierZoom: defaultZoom,
  magnifierShape: 'circle',
};

/**
 * The merge starts from the latest state, so two changes within one event both survive: `{
 * fontSize: 30 }` followed by `{ strokeWidth: 4 }` sets both. The callback keeps its identity
 * between renders.
 */
export function useDrawingSettings(): [DrawingSettings, (changes: Partial<DrawingSettings>) => void] {
  const [settings, setSettings] = useState(defaultDrawingSettings);
  const change = useCallback((changes: Partial<DrawingSettings>) => setSettings((now) => ({ ...now, ...changes })), []);
  return [settings, change];
}
