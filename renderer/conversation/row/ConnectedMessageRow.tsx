import { memo } from 'react';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { MessageRow, type MessageRowProps } from './MessageRow';

export type { MessageRowProps };

/** One message of the open chat. If a row can't be drawn, the others still are. */
export const ConnectedMessageRow = memo(withErrorHandler<MessageRowProps>(MessageRow));
