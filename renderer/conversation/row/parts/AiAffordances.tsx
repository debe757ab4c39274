/*
 * Draws up to three extras below an AI message: a label that says where the message comes from, a
 * proposed action with its two buttons, and links to the messages it cites. The decision props
 * pass through untouched to the action part, which works out from the request and the current user
 * whether the buttons can be used. Decisions and citation clicks go to the parent through
 * callbacks. Only the dismissal of the label is kept here.
 */
import { Sparkles, X } from 'lucide-react';
import { useState } from 'react';
import { cutText } from '../../../../common/cutText';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import type { ActionRequest, AiAffordances as Affordances, Citation } from '../../../server/chatAdapters/records';
import { askAiActionStatusKeys, askAiProvenanceKeys } from '../askAiLabels';
import styles from './rowParts.module.css';

interface DecisionProps {
  currentUserId?: number | null;
  /** True while the user's decision on the AI's proposal is being sent. */
  resolving?: boolean;
  onConfirm?: (actionRequestId: string) => void;
  onCancel?: (actionRequestId: string) => void;
}

interface AiAffordancesProps extends DecisionProps {
  affordances: Affordances;
  onCitationClick?: (citation: Citation) => void;
}

const CITATION_LENGTH = 40;

/**
 * The ellipsis counts towards the limit: a text of 40 characters stays whole, and one of 41
 * becomes 39 characters and "…".
 */
const shortened = (text: string) => (text.length > CITATION_LENGTH ? `${cutText(text, CITATION_LENGTH - 1)}…` : text);

function statusOf({ status, expiresAt }: ActionRequest): ActionRequest['status'] {
  // A pending request past its deadline counts as expired even if the record still says "pending".
  // The clock is read only while drawing, so an open card changes with its next draw. Without a
  // deadline, or with one that can't be parsed, the status stays as it is.
  const hasExpired = status === 'pending' && expiresAt !== null && Date.parse(expiresAt) <= Date.now();
  return hasExpired ? 'expired' : status;
}

function Provenance({ labelKey }: { labelKey: string }) {
  // The dismissal lasts only as long as this component stays mounted.
  const [isDismissed, setDismissed] = useState(false);
  if (isDismissed) return null;
  return (
    <span className={styles.badge}>
      <Icon icon={Sparkles} size={12} />
      {translator.__(labelKey)}
      <button
        type="button"
        className={controls.link}
        aria-label={translator.__('ask_ai_provenance_dismiss')}
        title={translator.__('ask_ai_provenance_dismiss')}
        onClick={() => setDismissed(true)}
      >
        <Icon icon={X} size={12} />
      </button>
    </span>
  );
}

function Decision({ request, ...props }: DecisionProps & { request: ActionRequest }) {
  const { currentUserId, resolving = false, onConfirm, onCancel } = props;
  const status = statusOf(request);
  // `Number` turns a missing user into NaN and null into 0, so without a user the buttons stay
  // disabled unless the list holds such a value.
  const mayDecide = status === 'pending' && request.permittedConfirmerIds.includes(Number(currentUserId));
  // Sending disables the buttons but doesn't show the status text below, because that depends on
  // `mayDecide` alone.
  const isDisabled = !mayDecide || resolving;
  return (
    <>
      {request.summary && (
        <div dir="auto" className={styles.summary}>
          {request.summary}
        </div>
      )}
      <div className={styles.strip}>
        <button
          type="button"
          className={`${styles.pill} ${styles.primary}`}
          disabled={isDisabled}
          onClick={() => onConfirm?.(request.id)}
        >
          {translator.__('ask_ai_action_confirm')}
        </button>
        <button type="button" className={styles.pill} disabled={isDisabled} onClick={() => onCancel?.(request.id)}>
          {translator.__('ask_ai_action_cancel')}
        </button>
        {!mayDecide && <span>{translator.__(askAiActionStatusKeys[status])}</span>}
      </div>
    </>
  );
}

/** Shows why the AI wrote a message, which action it proposes, and which messages it refers to. */
export function AiAffordances({ affordances, onCitationClick, ...decision }: AiAffordancesProps) {
  const { provenance, actionRequest, citations = [] } = affordances;
  // A provenance without an entry in the table gives no label, and the other parts are still
  // shown.
  const labelKey = provenance && askAiProvenanceKeys[provenance];
  if (!labelKey && !actionRequest && citations.length === 0) return null;
  return (
    <div className={styles.block}>
      {labelKey && <Provenance labelKey={labelKey} />}
      {actionRequest && <Decision request={actionRequest} {...decision} />}
      {citations.length > 0 && (
        <div className={styles.strip}>
          {citations.map((citation) => (
            <button
              type="button"
              key={`${citation.roomId}/${citation.messageId}`}
              className={styles.pill}
              dir="auto"
              title={citation.text}
              onClick={() => onCitationClick?.(citation)}
            >
              {shortened(citation.text)}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
