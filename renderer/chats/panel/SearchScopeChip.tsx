/*
 * Shows a chip with the name of the searched conversation while a search scope is set, and draws
 * nothing otherwise.
 */
import { Search, X } from 'lucide-react';
import { useDispatch, useSelector } from 'react-redux';
import { Icon } from '../../foundation/controls/Icon';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { chatNavigationActions } from '../navigation/chatNavigationActions';
import styles from './SearchScopeChip.module.css';

/** Shows to which conversation the search is limited. The button removes this limit. */
export function SearchScopeChip({ onClear }: { onClear: () => void }) {
  const dispatch = useDispatch<AppDispatch>();
  const scope = useSelector((state: RootState) => state.chatNavigation.searchScope);
  // Has to stay below the hooks, because React needs the same hooks to run on each render, with or
  // without a scope.
  if (!scope) return null;
  // Once the scope is gone, the chip and its clicked button disappear. The caller therefore gets
  // onClear to put the focus elsewhere, and ChatNavPanel moves it to the search field.
  const clear = () => {
    dispatch(chatNavigationActions.clearChatSearchScope());
    onClear();
  };
  return (
    <div className={styles.chip}>
      <Icon icon={Search} size={14} />
      <span className={styles.name} dir="auto" title={scope.name}>
        {fillTemplate('chat_search_scope_in', { name: scope.name })}
      </span>
      <button type="button" title={translator.__('chat_search_everywhere')} onClick={clear}>
        <Icon icon={X} size={14} />
      </button>
    </div>
  );
}
