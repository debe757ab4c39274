import * as draftActions from './draftActions';
import { sendLiveEvent } from './sendLiveEvent';
import { sendMessageAsync, sendMessageAsyncTarnis } from './sendMessageAsync';

/** What the composer does to its chat's draft, and the road of a message to the server. */
export const sendBarActions = { ...draftActions, sendLiveEvent, sendMessageAsync, sendMessageAsyncTarnis };
