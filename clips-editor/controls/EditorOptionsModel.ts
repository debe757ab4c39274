import type { FontStyle, LensShape } from '../model/annotation';

/** Values and callbacks of the options bar. Times are in seconds. */
export interface EditorOptionsModel {
  strokeColor: string;
  strokeTitle: string;
  strokeWidth: number;
  /** Null for no fill. */
  fillColor: string | null;
  fillTitle: string;
  fillOpacity: number;
  fontColor: string;
  fontFamily: string;
  fontSize: number;
  fontStyle: FontStyle;
  timeStart: number;
  timeEnd: number;
  timeMax: number;
  magnifierZoom: number;
  magnifierShape: LensShape;
  onStrokeColor: (colour: string) => void;
  onStrokeWidth: (width: number) => void;
  onFillColor: (colour: string | null) => void;
  /**
   * Called for each movement of the slider. When the user releases it, `onFillOpacityCommit` is called. The callbacks
   * for the zoom and the time range work the same way.
   */
  onFillOpacity: (opacity: number) => void;
  onFillOpacityCommit: () => void;
  onFontColor: (colour: string) => void;
  onFontFamily: (family: string) => void;
  onFontSize: (size: number) => void;
  onFontStyle: (style: FontStyle) => void;
  onTimeRange: (start: number, end: number) => void;
  onTimeRangeCommit: () => void;
  onMagnifierZoom: (zoom: number) => void;
  onMagnifierZoomCommit: () => void;
  onMagnifierShape: (shape: LensShape) => void;
}
