import type { KeyboardEvent } from 'react';
import { letterOf } from '../controls/letterOf';

/**
 * Returns a handler that lets Ctrl+A select a read-only text: the first element that matches `selector`. Outside of text
 * fields, the app ignores this shortcut.
 */
export const selectText =
  (selector: string) =>
  (event: KeyboardEvent<HTMLElement>): void => {
    const text = event.currentTarget.querySelector(selector);
    if (!text || !(event.ctrlKey || event.metaKey) || letterOf(event) !== 'a') return;
    event.preventDefault();
    getSelection()?.selectAllChildren(text);
  };
