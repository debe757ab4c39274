/*
 * Shows a message box in a page and returns the user's answer. `messageBoxView` fills in the
 * defaults and is also used by `showMessageBoxSync`, so both variants agree on the buttons and on
 * the cancel response.
 */
import type { BaseWindow, MessageBoxOptions } from 'electron';
import { app } from '../../app/app';
import { smallIcon } from '../smallIcon';
import {
  type MessageBoxAnswer,
  type MessageBoxView,
  messageBoxBody,
  messageBoxStyle,
  startMessageBox,
} from './messageBoxPage';
import { runDialog } from './runDialog';

const ICON_HEIGHT = 72;

/** Returns the content of a message box, with defaults for missing options. */
export function messageBoxView(options: MessageBoxOptions): MessageBoxView {
  const { type = 'none', message, detail = '', defaultId = 0, checkboxLabel = '', checkboxChecked = false } = options;
  const given = options.buttons?.length ? options.buttons : ['OK'];
  // Drops the access key marks: “&Save” becomes “Save”, and “&&” becomes a single “&”.
  const buttons = options.normalizeAccessKeys ? given.map((label) => label.replace(/&(.)/g, '$1')) : given;
  // Only a whole label counts: “Save” and “Cancel” give 1. Without a match, -1 becomes 0 below, so
  // the first button is the cancel response.
  const refusal = buttons.findIndex((label) => /^(cancel|no)$/i.test(label));
  return {
    kind: type,
    icon: smallIcon(options.icon, ICON_HEIGHT)?.toDataURL() ?? '',
    message: String(message ?? ''),
    detail,
    buttons,
    defaultId: defaultId in buttons ? defaultId : 0,
    cancelId: options.cancelId ?? Math.max(refusal, 0),
    checkboxLabel,
    checkboxChecked,
  };
}

export async function showMessageBox(parent: BaseWindow | null, options: MessageBoxOptions): Promise<MessageBoxAnswer> {
  const view = messageBoxView(options);
  const answer = await runDialog<MessageBoxAnswer>({
    parent,
    source: {
      title: options.title || app.getName(),
      style: messageBoxStyle,
      body: messageBoxBody,
      start: startMessageBox,
    },
    view,
    signal: options.signal,
  });
  // Without an answer, the checkbox reports its initial state, even if the user changed it before
  // closing.
  return answer ?? { response: view.cancelId, checkboxChecked: view.checkboxChecked };
}
