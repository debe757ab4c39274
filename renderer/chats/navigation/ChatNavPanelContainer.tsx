import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { ChatNavPanel } from '../panel/ChatNavPanel';

/** The chat list, as the home page places it. */
export const ChatNavPanelContainer = withErrorHandler(ChatNavPanel);
