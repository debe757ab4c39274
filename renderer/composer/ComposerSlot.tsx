/*
 * Wraps the store-connected send bar in withErrorHandler, giving the composer that a page mounts.
 */
import { withErrorHandler } from '../foundation/controls/withErrorHandler';
import { connectSendBar } from './mapSendBarState';
import { SendBar } from './SendBar';

export const ComposerSlot = withErrorHandler(connectSendBar(SendBar));
