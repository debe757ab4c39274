/*
 * Connects the dialog to the store: the open offer comes in through a selector, and the user's
 * answer goes out as a thunk, which settles the promise that the send is waiting for.
 */
import { useDispatch, useSelector } from 'react-redux';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import type { AppDispatch } from '../../foundation/store/store';
import { selectFormatOffer } from '../composerSelectors';
import { FormatOfferModal } from './FormatOfferModal';
import { answerFormatOffer } from './offerFormatBeforeSend';

export function FormatOfferModalContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const offer = useSelector(selectFormatOffer);
  useReturnFocus();
  return <FormatOfferModal offer={offer} onAnswer={(answer) => dispatch(answerFormatOffer(answer))} />;
}
