import { TriangleAlert } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';

/**
 * Says why a jump to a message has failed. `isRead` is true when the message no longer exists, and false when the
 * server couldn't be reached.
 */
export function tellMessageNotFound(isRead = true): void {
  const words = (
    <>
      <Icon icon={TriangleAlert} size={16} /> {translator.__(isRead ? 'message_not_found' : 'chat_history_load_failed')}
    </>
  );
  showToast(words, 'error');
}
