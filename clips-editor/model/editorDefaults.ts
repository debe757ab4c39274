/** The values that both editors start with. */
export const defaultStrokeColour = '#e5383b';
export const defaultHighlighterColour = '#ffd60a';
export const defaultTextFill = '#ffffff';
export const defaultFontColour = '#1f2328';
/** Display pixels. */
export const defaultStrokeWidth = 6;
export const defaultStepRadius = 16;
export const defaultFontFamily = 'Inter, Arial, sans-serif';

export const minimumZoom = 1;
export const maximumZoom = 6;
export const defaultZoom = 2;
export const clampZoom = (zoom: number): number =>
  Number.isFinite(zoom) ? Math.min(maximumZoom, Math.max(minimumZoom, zoom)) : defaultZoom;

/** Display pixels: one line of the usual font, with its margins. */
export const smallestTextBox = { width: 80, height: 48 };
export const defaultTextBox = { width: 220, height: 84 };

/** How near a pointer must come, in display pixels. */
export const hitTolerance = 6;
/** How far above a box the handle stands that turns it, in display pixels. */
export const rotateOffset = 30;

/** The smallest that dragging a handle leaves. */
export const smallestSide = 4;
export const smallestStepRadius = 6;
