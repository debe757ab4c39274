/*
 * Connects SendBar to its state, with the error handler outermost, around both.
 */
import { withErrorHandler } from '../foundation/controls/withErrorHandler';
import { connectSendBar } from './mapSendBarState';
import { SendBar } from './SendBar';

export const SendBarContainer = withErrorHandler(connectSendBar(SendBar));
