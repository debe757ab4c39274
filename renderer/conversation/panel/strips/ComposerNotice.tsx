/*
 * Turns the reason why writing is blocked into a raised strip with an icon, the caller's message
 * and perhaps a button to restore the channel.
 */
import { Archive, Ban } from 'lucide-react';
import type { ReactNode } from 'react';
import { translator } from '../../../foundation/text/translator';
import { Strip } from './Strip';

interface ComposerNoticeProps {
  kind: 'archived' | 'restricted';
  message: string;
  canRestore?: boolean;
  restoring?: boolean;
  onRestore?: () => void;
  extra?: ReactNode;
}

/** Shown instead of the composer. It explains why the user can't write. */
export function ComposerNotice(props: ComposerNoticeProps) {
  const { kind, message, canRestore = false, restoring = false, onRestore, extra } = props;
  // The button needs both the permission and a handler. While the channel is being restored it
  // stays in place but is disabled, which prevents a second request by a second click.
  const action =
    canRestore && onRestore
      ? {
          label: translator.__('chat_restore_channel'),
          onClick: onRestore,
          disabled: restoring,
          testId: 'restore-channel',
        }
      : undefined;
  return (
    <Strip
      icon={kind === 'archived' ? Archive : Ban}
      look="raised"
      role="status"
      className="composer-notice"
      data-testid="composer-notice"
      action={action}
      extra={extra}
    >
      <span className="composer-notice__text">{message}</span>
    </Strip>
  );
}
