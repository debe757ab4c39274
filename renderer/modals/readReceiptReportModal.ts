/*
 * Keeps the state of the report on who has read a message. The context names the message, after
 * which loading ends with either a report or an error. The context may be set before the dialog
 * opens, because opening changes nothing but the flag.
 */
import { readReceiptReportTypes as types } from '../conversation/reading/readReceiptReportTypes';
import type { AckReport } from '../server/chatAdapters/records';
import { createDialogReducer } from './createDialogReducer';

interface ReadReceiptReportState {
  isOpenReadReceiptReportModal: boolean;
  messageId: string;
  roomId: string | number | null;
  /**
   * True for an important message, which its readers must acknowledge. For other messages, it is enough to read them.
   */
  isImportant: boolean;
  messageAt: number | null;
  loading: boolean;
  report: AckReport | null;
  error: boolean;
}

type Context = Partial<Pick<ReadReceiptReportState, 'messageId' | 'roomId' | 'isImportant' | 'messageAt'>>;

const initialState: ReadReceiptReportState = {
  isOpenReadReceiptReportModal: false,
  messageId: '',
  roomId: null,
  isImportant: false,
  messageAt: null,
  loading: false,
  report: null,
  error: false,
};

export const readReceiptReportModal = createDialogReducer(initialState, {
  // Closing discards everything, including the message and its report.
  [types.TOGGLE]: ({ toggle }: { toggle: boolean }) => (toggle ? { isOpenReadReceiptReportModal: true } : initialState),
  // Fields that are left out return to their defaults and do not keep the values of the previous
  // message. The old report and error go too.
  [types.SET_CONTEXT]: ({ messageId = '', roomId = null, isImportant = false, messageAt = null }: Context) => ({
    messageId,
    roomId,
    isImportant,
    messageAt,
    report: null,
    error: false,
  }),
  [types.SET_LOADING]: ({ loading }: { loading: boolean }) => ({ loading: Boolean(loading) }),
  [types.SET_REPORT]: ({ report }: { report?: AckReport | null }) => ({
    report: report ?? null,
    loading: false,
    error: false,
  }),
  // Ends the loading but leaves an existing report in place.
  [types.SET_ERROR]: ({ error }: { error: boolean }) => ({ error: Boolean(error), loading: false }),
}).reducer;
