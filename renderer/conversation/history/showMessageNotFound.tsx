import { TriangleAlert } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';

/** Tells the user that a message no longer exists or, if `isLoaded` is false, that the messages couldn't be loaded. */
export function showMessageNotFound(isLoaded = true): void {
  const words = (
    <>
      <Icon icon={TriangleAlert} size={16} />{' '}
      {translator.__(isLoaded ? 'message_not_found' : 'chat_history_load_failed')}
    </>
  );
  showToast(words, 'error');
}
