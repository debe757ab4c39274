/*
 * Gathers the draft actions and the sending functions into one object for callers.
 */
import * as draftActions from './draftActions';
import { sendLiveEvent } from './sendLiveEvent';
import { sendMessageAsync, sendMessageAsyncTarnis } from './sendMessageAsync';

export const sendBarActions = { ...draftActions, sendLiveEvent, sendMessageAsync, sendMessageAsyncTarnis };
