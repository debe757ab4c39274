import type { FontStyle, LensShape } from '../model/annotation';

/** What the options bar shows, and what it calls. Times are seconds. */
export interface EditorOptionsModel {
  strokeColor: string;
  strokeTitle: string;
  strokeWidth: number;
  /** Null for none. */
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
  /** Called all the while the slider is dragged, until the commit. So are the zoom and the time range. */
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
