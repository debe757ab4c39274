import type { Rectangle } from 'electron';

export interface NativeWindowState {
  bounds: Rectangle;
  visible: boolean;
  minimized: boolean;
  maximized: boolean;
  fullScreen: boolean;
  focused: boolean;
}

export interface IconPixels {
  width: number;
  height: number;
  /** Red, green, blue and opacity of each pixel, row by row. The colours are not multiplied by the opacity. */
  rgba: Uint8Array;
}

export type WindowKind = 'dialog' | 'popupMenu';

/**
 * A window that the window manager controls. Positions and sizes are in points, without the window's frame. `state`
 * changes as soon as a position, size or visibility is requested, and is corrected if the window manager refuses it.
 */
export interface NativeWindow {
  readonly id: number;
  readonly state: NativeWindowState;
  /** Position and size to which the window returns from the maximised or full-screen state. */
  readonly normalBounds: Rectangle;
  setBounds(bounds: Partial<Rectangle>): void;
  setSizeLimits(limits: { minWidth?: number; minHeight?: number; maxWidth?: number; maxHeight?: number }): void;
  setFrame(on: boolean): void;
  setTitle(title: string): void;
  setIcon(icons: readonly IconPixels[]): void;
  setAlwaysOnTop(on: boolean): void;
  setSkipTaskbar(on: boolean): void;
  setOnAllWorkspaces(on: boolean): void;
  setParent(parent: NativeWindow): void;
  setKind(kind: WindowKind): void;
  setUrgent(on: boolean): void;
  /** With `on` set to true, clicks reach the window below this one. */
  setClickThrough(on: boolean): void;
  /** Makes only these areas of the window visible and clickable. An empty list restores the whole window. */
  setShape(areas: readonly Rectangle[]): void;
  setFocusable(on: boolean): void;
  show(activate: boolean): void;
  hide(): void;
  focus(): void;
  moveTop(): void;
  minimize(): void;
  maximize(): void;
  /** Ends the minimised or maximised state of the window. */
  restore(): void;
  setFullScreen(on: boolean): void;
  onStateChanged(listener: (state: NativeWindowState, before: NativeWindowState) => void): () => void;
}
