import { memo } from 'react';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { MessageRow, type MessageRowProps } from './MessageRow';

export type { MessageRowProps };

/** One message of the open chat. A row that fails to draw leaves the others as they are. */
export const ConnectedMessageRow = memo(withErrorHandler<MessageRowProps>(MessageRow));
