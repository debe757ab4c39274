/*
 * Lists the amount first and then the details in their given order. A detail with a `change` shows
 * the old value struck through, an arrow and the new value, with hidden words between them for
 * screen readers, and its `value` is then ignored.
 */
import { VisuallyHidden } from '@mantine/core';
import { ArrowRight } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { CardRow } from '../../server/chatAdapters/records';
import styles from './ApprovalCard.module.css';

/** The details that the user needs for a decision, such as the amount. */
export function ApprovalDetailsList({ details, amount }: Pick<CardRow, 'details' | 'amount'>) {
  // An empty amount counts as missing. Without details either, an empty list would be left on the
  // card.
  if (!amount && details.length === 0) return null;
  return (
    <dl className={styles.details}>
      {amount && (
        <div>
          <dt>{translator.__('chat_card_amount')}</dt>
          <dd>{amount}</dd>
        </div>
      )}
      {details.map(({ label, value, change }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the details of a card never change their order
        <div key={place}>
          {label && <dt>{label}</dt>}
          <dd>
            {change ? (
              <>
                <del>{change.from}</del> <Icon icon={ArrowRight} size={13} />
                <VisuallyHidden component="span">{translator.__('chat_card_changes_to')}</VisuallyHidden> {change.to}
              </>
            ) : (
              value
            )}
          </dd>
        </div>
      ))}
    </dl>
  );
}
