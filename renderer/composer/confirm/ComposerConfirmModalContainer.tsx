/*
 * Connects the confirmation dialog to the store. An answer goes through `answerComposerConfirm`,
 * which clears the question, so that the dialog disappears, and then resolves the promise of the
 * code that asked.
 */
import { useDispatch, useSelector } from 'react-redux';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import type { AppDispatch } from '../../foundation/store/store';
import { selectComposerConfirm } from '../composerSelectors';
import { ComposerConfirmModal } from './ComposerConfirmModal';
import { answerComposerConfirm } from './composerConfirm';

export function ComposerConfirmModalContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const confirm = useSelector(selectComposerConfirm);
  useReturnFocus();
  return <ComposerConfirmModal confirm={confirm} onAnswer={(isAgreed) => dispatch(answerComposerConfirm(isAgreed))} />;
}
