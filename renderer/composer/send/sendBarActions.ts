import * as draftActions from './draftActions';
import { sendLiveEvent } from './sendLiveEvent';
import { sendMessageAsync, sendMessageAsyncTarnis } from './sendMessageAsync';

/** Actions that change a chat's draft, and those that send a message. */
export const sendBarActions = { ...draftActions, sendLiveEvent, sendMessageAsync, sendMessageAsyncTarnis };
