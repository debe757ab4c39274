import { useDispatch, useSelector } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { closeAddToNote } from '../../modals/addToNoteModal';
import { AddToNoteModal } from './AddToNoteModal';

/** Opens the dialog for the message in whose menu the user has chosen "Add to a note…". */
export function AddToNoteModalContainer() {
  const dispatch = useDispatch();
  const source = useSelector(({ modals }: RootState) => modals.addToNoteModal.source);
  return source && <AddToNoteModal source={source} onClose={() => dispatch(closeAddToNote())} />;
}
