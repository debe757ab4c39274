import { Button } from '@mantine/core';
import { useEffect, useRef, useState } from 'react';
import { useSelector } from 'react-redux';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { MemberImportPreview } from '../../server/chatAdapters/records';
import { selectMemberCopyAvailable, selectMemberImportAvailable } from '../channelsSelectors';
import { ImportFooter } from './ImportFooter';
import { type ImportResult, importOutcome, toImportResult } from './importOutcome';
import { type ImportPurpose, newImportSelection, pickedImportPeople } from './importSelection';
import styles from './MemberImport.module.css';
import { MemberImportPanel } from './MemberImportPanel';
import { MemberReviewList } from './MemberReviewList';
import { useMemberImport } from './useMemberImport';

interface MemberImportProps {
  purpose: ImportPurpose;
  /** The room to which people are added. */
  roomId?: number | null;
  /** `inline` inside a form, `modal` as the content of a dialog. */
  layout?: 'inline' | 'modal';
  /** The initial text. The people in it are looked up as soon as the import opens. */
  initialText?: string;
  /**
   * `paste` offers a field for a list of people, and `copy` offers the members of another room. By default, the
   * company's settings decide.
   */
  paste?: boolean;
  copy?: boolean;
  copyLabelHidden?: boolean;
  /** Called with true while the import contains a list, so that closing the dialog must be confirmed. */
  onFilled?: (hasList: boolean) => void;
  onUse: (result: ImportResult) => void;
  /** Called when the user goes back without importing anybody. */
  onClose: () => void;
}

interface ReviewProps extends Pick<MemberImportProps, 'purpose' | 'onUse'> {
  review: MemberImportPreview;
  isModal: boolean;
  onBack: () => void;
}

function Review({ review, purpose, isModal, onUse, onBack }: ReviewProps) {
  const [selection, setSelection] = useState(() => newImportSelection(review, purpose));
  const count = pickedImportPeople(review, selection).length;
  const { text, blocked = false, nameForced = false } = importOutcome(review, selection, purpose);
  return (
    <div className={styles.panel}>
      <div className={isModal ? undefined : styles.inlineReview}>
        <MemberReviewList
          review={review}
          selection={selection}
          purpose={purpose}
          nameForced={nameForced}
          onChange={setSelection}
        />
      </div>
      <ImportFooter isModal={isModal} outcome={text} onBack={onBack}>
        <Button
          disabled={count === 0 || blocked}
          data-testid="import-use"
          onClick={() => onUse(toImportResult(review, selection, purpose))}
        >
          {count === 1 ? translator.__('chat_import_use_one') : fillTemplate('chat_import_use_n', { count })}
        </Button>
      </ImportFooter>
    </div>
  );
}

/** Imports people from a list or from another room. Before they are added, the user checks which people were found. */
export function MemberImport(props: MemberImportProps) {
  const { purpose, roomId = null, layout = 'inline', initialText = '', onFilled, onUse, onClose } = props;
  const canPaste = useSelector(selectMemberImportAvailable);
  const canCopy = useSelector(selectMemberCopyAvailable);
  const hasPaste = props.paste ?? canPaste;
  const hasCopy = props.copy ?? canCopy;
  const isModal = layout === 'modal';
  const [text, setText] = useState(initialText);
  // True after the first `review`. The panel takes the focus when it is shown again, but not when it first appears
  // inside a form.
  const wasReviewed = useRef(false);
  const { review, dropReview, ...reading } = useMemberImport({ roomId, initialText, hasCopy });
  if (review) wasReviewed.current = true;
  const hasList = review !== null || text.trim() !== '';
  useEffect(() => {
    onFilled?.(hasList);
    return () => onFilled?.(false);
  }, [hasList, onFilled]);
  const section = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls to the new content, which may be below the window's edge
  useEffect(() => {
    if (!isModal) section.current?.scrollIntoView({ block: 'nearest' });
    // The clicked button has disappeared together with the previous content.
    if (document.activeElement === document.body) section.current?.focus({ preventScroll: true });
  }, [isModal, review]);
  return (
    <section
      ref={section}
      tabIndex={-1}
      aria-label={translator.__(hasPaste ? 'chat_import_title' : 'chat_import_copy_title')}
    >
      {review ? (
        <Review review={review} purpose={purpose} isModal={isModal} onUse={onUse} onBack={dropReview} />
      ) : (
        <MemberImportPanel
          {...reading}
          hasPaste={hasPaste}
          hasCopy={hasCopy}
          isModal={isModal}
          copyLabelHidden={props.copyLabelHidden ?? false}
          text={text}
          onText={setText}
          isFocused={isModal || wasReviewed.current}
          onBack={onClose}
        />
      )}
    </section>
  );
}
