import { spawnSync } from 'node:child_process';
import type { MessageBoxSyncOptions } from 'electron';
import { app } from '../../app/app';
import { messageBoxView } from './showMessageBox';

/**
 * Shows a message box through `zenity`, because the host's own windows are blocked until the user has responded.
 * Without `zenity`, the text is printed to the terminal, and the message box counts as cancelled.
 */
export function showMessageBoxSync(options: MessageBoxSyncOptions): number {
  const { message, detail, buttons, cancelId } = messageBoxView(options);
  const text = [message, detail].filter(Boolean).join('\n\n');
  const words = [
    '--question',
    '--switch',
    '--no-markup',
    `--title=${options.title || app.getName()}`,
    `--text=${text}`,
  ];
  const labels = buttons.map((label) => `--extra-button=${label}`);
  const { error, stdout } = spawnSync('zenity', [...words, ...labels], { encoding: 'utf8' });
  if (error) console.error(text);
  const chosen = buttons.indexOf((stdout ?? '').replace(/\n$/, ''));
  return chosen < 0 ? cancelId : chosen;
}
