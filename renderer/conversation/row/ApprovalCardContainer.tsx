/*
 * Connects an approval card to the store. It reads whether a decision on this card is in progress
 * and whether one has failed, both by card ID, and passes them to `ApprovalCard`. A verdict goes
 * back as `decideCardAsync`, together with the address of the message that holds the card. Links
 * from the card are opened with the user's domain and session.
 */
import { useDispatch, useSelector } from 'react-redux';
import { selectCurrentUserId, selectDomain, selectSessionId } from '../../auth/authSelectors';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { openTenantWebPage } from '../../links/openLink';
import { ApprovalCard } from '../../people/approvals/ApprovalCard';
import { decideCardAsync } from '../../people/approvals/decideCardAsync';
import type { Card } from '../../server/chatAdapters/records';
import type { MessageAddress } from '../reading/markUnreadAsync';

interface ApprovalCardContainerProps {
  card: Card;
  address: MessageAddress;
  postedAt: number | null;
}

export function ApprovalCardContainer({ card, address, postedAt }: ApprovalCardContainerProps) {
  const dispatch = useDispatch<AppDispatch>();
  const domain = useSelector(selectDomain);
  const sessionId = useSelector(selectSessionId);
  const userId = useSelector(selectCurrentUserId);
  const busy = useSelector(({ approvalCards }: RootState) => approvalCards.busy.includes(card.id));
  // Errors are stored by card ID, so a failure on one card doesn't show on another.
  const error = useSelector(({ approvalCards }: RootState) => approvalCards.errors[card.id] ?? null);
  return (
    <ApprovalCard
      card={card}
      meId={Number(userId) || null}
      postedAt={postedAt}
      busy={busy}
      error={error}
      onDecide={(verdict) => dispatch(decideCardAsync({ ...address, cardId: card.id, verdict }))}
      onOpen={(path) => openTenantWebPage(path, domain, sessionId)}
    />
  );
}
