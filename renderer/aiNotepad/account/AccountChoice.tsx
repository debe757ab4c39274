/*
 * Shows a search field with the accounts found, split into the user's own and the others, for
 * dialogs in which an account is picked. It holds no query or selection itself: typing and
 * clicking go to the parent's callbacks, and the new values come back as props. The label and
 * comparison helpers are shared with those dialogs, so they name and match accounts in the same
 * way.
 */
import { Check, Link2 } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { SearchField } from '../../foundation/controls/SearchField';
import { useArrowKeys } from '../../foundation/controls/useArrowKeys';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import type { CrmAccount, LinkableAccount } from '../records/accountRecords';
import styles from './account.module.css';

type MaybeId = Id | null | undefined;

/**
 * An account with a null or empty name is shown by its id, so { id: 2, name: null } reads "2".
 */
export const accountLabel = ({ id, name }: CrmAccount): string => name || String(id);
/**
 * Ids are compared as text, so 5 and "5" match. A missing id matches nothing, not even another
 * missing one; otherwise "nothing selected" would equal "nothing linked".
 */
export const sameAccount = (one: MaybeId, other: MaybeId): boolean =>
  one != null && other != null && String(one) === String(other);

export interface AccountChoiceProps {
  query: string;
  onQueryChange: (text: string) => void;
  accounts: readonly LinkableAccount[];
  searching: boolean;
  searchFailed: boolean;
  selectedId: Id | null;
  onSelect: (id: Id) => void;
  busy: boolean;
}

/**
 * Kept apart from AccountChoiceProps because the dialogs' views extend that interface and work out
 * these two values themselves.
 */
interface LinkedAccount {
  linkedId: MaybeId;
  /** Label of the linked account: "Linked", or "Linked to this note". */
  linkedMark: 'current' | 'of note';
}

const linkedMarks = {
  current: { icon: Check, label: 'ai_notepad_account_current' },
  'of note': { icon: Link2, label: 'ai_notepad_log_activity_linked_account' },
};

/**
 * An account whose mine flag is missing goes to the second group, so none is lost. Empty groups
 * are dropped along with their headings.
 */
const groupsOf = (accounts: readonly LinkableAccount[]) =>
  [
    { label: 'ai_notepad_account_group_mine', accounts: accounts.filter(({ mine }) => mine === true) },
    { label: 'ai_notepad_account_group_all', accounts: accounts.filter(({ mine }) => mine !== true) },
  ].filter((group) => group.accounts.length);

export function AccountChoice(props: AccountChoiceProps & LinkedAccount) {
  const { query, onQueryChange, accounts, searching, searchFailed, selectedId, onSelect, busy } = props;
  const { linkedId, linkedMark } = props;
  const groups = groupsOf(accounts);
  // The keys follow the order on screen, not the order of the input. If account 2 comes first but
  // only account 1 is the user's own, the keys are 1, 2. Arrow keys would otherwise jump between
  // rows.
  const keys = groups.flatMap((group) => group.accounts.map(({ id }) => id));
  const { isTabStop, focusFirst, listProps } = useArrowKeys<HTMLDivElement>({ keys });
  const mark = linkedMarks[linkedMark];
  // A failure takes precedence over an empty result. While a search is running, an empty list gets
  // no message, since results may still come. The status paragraph stays in the page even without
  // a message, so that screen readers can announce a later one.
  const note = searchFailed
    ? 'ai_notepad_account_search_failed'
    : !accounts.length && !searching && 'ai_notepad_account_none_found';
  return (
    <div className={styles.choice}>
      <h3>{translator.__('ai_notepad_account_label')}</h3>
      <div className={styles.search}>
        <SearchField
          takesFocus
          isBusy={searching}
          isReadOnly={busy}
          value={query}
          label={translator.__('ai_notepad_account_label')}
          placeholder={translator.__('ai_notepad_account_search_placeholder')}
          onChange={onQueryChange}
          onClear={() => onQueryChange('')}
          onKeyDown={(event) => {
            // Arrow Down leaves the field for the list; the default is prevented so that the key
            // does not also act in the field. Other keys keep their normal use in typing.
            if (event.key !== 'ArrowDown') return;
            event.preventDefault();
            focusFirst();
          }}
        />
      </div>
      <div className={styles.accounts} {...listProps}>
        <p role="status">{note && translator.__(note)}</p>
        {!searchFailed &&
          groups.map((group) => (
            <section key={group.label} aria-label={translator.__(group.label)}>
              <h4>{translator.__(group.label)}</h4>
              {group.accounts.map((account) => (
                <button
                  key={account.id}
                  type="button"
                  className={styles.account}
                  data-arrow-row={account.id}
                  tabIndex={isTabStop(account.id) ? 0 : -1}
                  aria-pressed={sameAccount(account.id, selectedId)}
                  disabled={busy}
                  onClick={() => onSelect(account.id)}
                >
                  <span>
                    <span dir="auto">{accountLabel(account)}</span>
                    {account.domain && <small>{account.domain}</small>}
                  </span>
                  {sameAccount(account.id, linkedId) && (
                    <em>
                      <Icon icon={mark.icon} size={14} /> {translator.__(mark.label)}
                    </em>
                  )}
                </button>
              ))}
            </section>
          ))}
      </div>
    </div>
  );
}
