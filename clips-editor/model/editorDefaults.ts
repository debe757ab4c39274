import { clamp } from '../../common/clamp';

/** Default colours in both the image and the video editor. */
export const defaultStrokeColour = '#e5383b';
export const defaultHighlighterColour = '#ffd60a';
export const defaultTextFill = '#ffffff';
export const defaultFontColour = '#1f2328';
/** In display pixels. */
export const defaultStrokeWidth = 6;
export const defaultStepRadius = 16;
export const defaultFontFamily = 'Inter, Arial, sans-serif';

export const minimumZoom = 1;
export const maximumZoom = 6;
export const defaultZoom = 2;
export const clampZoom = (zoom: number): number =>
  Number.isFinite(zoom) ? clamp(zoom, minimumZoom, maximumZoom) : defaultZoom;

/** In display pixels. One line of text in the default font size fits into this box. */
export const smallestTextBox = { width: 80, height: 48 };
export const defaultTextBox = { width: 220, height: 84 };

/** A click selects a line or a handle that is at most this many display pixels away. */
export const hitTolerance = 6;
/** Distance between a box and the rotation handle above it, in display pixels. */
export const rotateOffset = 30;

/**
 * Limits for resizing: the smallest side of a box in canvas pixels, and the smallest radius of a numbered disc in
 * display pixels.
 */
export const smallestSide = 4;
export const smallestStepRadius = 6;
