import { memo } from 'react';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { MessageRow, type MessageRowProps } from './MessageRow';

export type { MessageRowProps };

/** Shows one message of the open chat. An error in one row doesn't affect the other rows. */
export const ConnectedMessageRow = memo(withErrorHandler<MessageRowProps>(MessageRow));
