import type { BrowserWindow } from 'electron';

export function traceWindowRaise(_label: string, _win?: BrowserWindow | null, _detail?: unknown): void {}
export function appendTraceLine(_message: string, _detail?: unknown): void {}
export function installWindowRaiseTrace(): void {}
export function getWindowRaiseTrace(): string {
  return '';
}
