import { urlScheme } from '../../../foundation/identity/appIdentity';
import { type ActiveKind, phoneHref, referencePath } from '../../../foundation/messageText/detectItems';
import { copyWithToast } from '../../../foundation/utils/copyWithToast';
import type { OpenUrl } from '../linkify';
import { MessageLink } from '../MessageLink';
import { DetectedPhoneChip } from './DetectedPhoneChip';
import { DetectedTimeChip } from './DetectedTimeChip';

/** The data for showing a time, a phone number or a reference such as "task #12" that was recognised in a message. */
export interface DetectionContext {
  domain: string;
  sentAt: number | string | null;
  /** Returns the whole text of the message, which can contain markdown. */
  messageText?: () => string;
  openUrl?: OpenUrl;
}

interface DetectedItemProps {
  kind: ActiveKind;
  text: string;
  context: DetectionContext;
}

/** A time, a phone number or a reference such as "task #12" in a message, which the user can click. */
export function DetectedItem({ kind, text, context }: DetectedItemProps) {
  if (kind === 'phone') {
    return (
      <DetectedPhoneChip
        text={text}
        href={phoneHref(text)}
        onCopy={() => void copyWithToast(text.trim(), 'chat_copied_text')}
      />
    );
  }
  if (kind === 'datetime') return <DetectedTimeChip text={text} {...context} />;
  const { domain, openUrl } = context;
  const path = referencePath(text);
  if (!path || !domain) return text;
  return (
    <MessageLink href={`${urlScheme}://${domain}${path}`} domain={domain} openUrl={openUrl} data-detected="reference">
      {text}
    </MessageLink>
  );
}
