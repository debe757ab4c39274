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
  /** Straight RGBA, row by row. */
  rgba: Uint8Array;
}

export type WindowKind = 'dialog' | 'popupMenu';

/**
 * One top-level window as the window manager sees it. Places and sizes are the page's, without the frame, in points.
 * `state` has what was set here at once; what the window manager then refuses, or changes by itself, follows.
 */
export interface NativeWindow {
  readonly id: number;
  readonly state: NativeWindowState;
  setBounds(bounds: Partial<Rectangle>): void;
  setSizeLimits(limits: { minWidth?: number; minHeight?: number; maxWidth?: number; maxHeight?: number }): void;
  /** With or without the window manager's frame and title bar. */
  setFrame(on: boolean): void;
  setTitle(title: string): void;
  setIcon(icons: readonly IconPixels[]): void;
  setAlwaysOnTop(on: boolean): void;
  setSkipTaskbar(on: boolean): void;
  setOnAllWorkspaces(on: boolean): void;
  setParent(parent: NativeWindow): void;
  setKind(kind: WindowKind): void;
  setUrgent(on: boolean): void;
  /** Lets clicks through to what lies below. */
  setClickThrough(on: boolean): void;
  /** Leaves these areas of the window alone, for sight and for clicks; all of it when there are none. */
  setShape(areas: readonly Rectangle[]): void;
  setFocusable(on: boolean): void;
  show(activate: boolean): void;
  hide(): void;
  focus(): void;
  moveTop(): void;
  minimize(): void;
  maximize(): void;
  /** Out of minimised or maximised. */
  restore(): void;
  setFullScreen(on: boolean): void;
  onStateChanged(listener: (state: NativeWindowState, before: NativeWindowState) => void): () => void;
}
