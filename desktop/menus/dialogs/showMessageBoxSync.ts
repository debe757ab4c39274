import { spawnSync } from 'node:child_process';
import type { MessageBoxSyncOptions } from 'electron';
import { app } from '../../app/app';
import { messageBoxView } from './showMessageBox';

/**
 * The host stands still until the answer, and its own windows with it: another program has to ask. Without one the text
 * goes to the terminal, and the answer is that of a cancelled box.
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
