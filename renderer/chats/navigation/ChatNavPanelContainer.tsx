/*
 * Wraps the chat list panel in the shared error handler for its users.
 */
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { ChatNavPanel } from '../panel/ChatNavPanel';

export const ChatNavPanelContainer = withErrorHandler(ChatNavPanel);
