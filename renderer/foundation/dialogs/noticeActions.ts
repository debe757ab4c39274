/*
 * Converts loosely typed options into a complete `showNotice` action; a message that isn't a
 * string, such as an error object, becomes an empty text.
 */
import { showNotice } from './confirmDialogSlice';

interface NoticeOptions {
  title?: string;
  message?: unknown;
  html?: boolean;
  error_icon?: boolean;
}

export const noticeActions = {
  dialogue: ({ title = '', message, html = false, error_icon = false }: NoticeOptions) =>
    showNotice({
      kind: 'notice',
      title,
      message: typeof message === 'string' ? message : '',
      html: Boolean(html),
      errorIcon: Boolean(error_icon),
    }),
};
