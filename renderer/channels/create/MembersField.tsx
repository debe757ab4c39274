/*
 * Lets the user choose where a new channel's members come from and shows the matching controls.
 * The form is owned by the caller: the parts here read `form` and send partial changes up through
 * `onChange`, while search texts and results live in `lookups`. A choice with the radio buttons
 * changes `form.source`, and that value decides whether the people picker, the group picker or the
 * import is rendered. The import hands its result to `onImport` and sets the source back to
 * `people` when it closes.
 */
import { Input, Radio } from '@mantine/core';
import { useEffect, useId } from 'react';
import { useSelector } from 'react-redux';
import { translator } from '../../foundation/text/translator';
import { PeoplePicker } from '../../people/picker/PeoplePicker';
import { selectCanCreateSyncedChannels, selectMemberCopyAvailable } from '../channelsSelectors';
import type { ImportResult } from '../memberImport/importOutcome';
import { MemberImport } from '../memberImport/MemberImport';
import styles from './CreateChannelModal.module.css';
import type { CreateChannelForm, MemberSource } from './createChannelForm';
import { GroupPicker } from './GroupPicker';
import type { CreateChannelLookups } from './useCreateChannelLookups';

interface MembersFieldProps {
  form: CreateChannelForm;
  lookups: Pick<CreateChannelLookups, 'people' | 'groups'>;
  /**
   * Receives only the changed fields, so the caller has to merge them into its current form.
   */
  onChange: (change: Partial<CreateChannelForm>) => void;
  /** Called with a text that looks like a list of names, so that all of them can be looked up. */
  onFindAll?: (text: string) => void;
  /** Called with true while the form shows a list of people that the user has not added yet. */
  onFilled: (hasList: boolean) => void;
  onImport: (result: ImportResult) => void;
}

const sourceLabels: Record<MemberSource, string> = {
  people: 'chat_members_people_i_pick',
  copy: 'chat_import_copy_title',
  group: 'chat_members_everyone_in_group',
};

/**
 * Connects the people picker to the form and to the people search. Selected people are stored in
 * the form, so they are kept when this part is unmounted because another source was chosen.
 */
function People({ id, form, lookups: { people }, onChange, onFindAll }: MembersFieldProps & { id: string }) {
  return (
    <>
      <PeoplePicker
        id={id}
        selected={form.people}
        query={people.query}
        results={people.found.people}
        searching={people.isSearching}
        error={people.found.error}
        onQuery={people.setQuery}
        onRetry={() => people.searchNow()}
        onFindAll={
          onFindAll &&
          ((text) => {
            // Empties the search field first, because the whole text is now handled as a list and
            // no longer as one search.
            people.setQuery('');
            onFindAll(text);
          })
        }
        onAdd={(person) => {
          people.setQuery('');
          // A person can be found again after being selected, so the id is compared first. With
          // ids 4 and 7 selected, adding 7 changes nothing, and adding 9 gives 4, 7, 9.
          if (!form.people.some((each) => each.id === person.id)) onChange({ people: [...form.people, person] });
        }}
        onRemove={({ id: removed }) => onChange({ people: form.people.filter((each) => each.id !== removed) })}
      />
      <p className={styles.help}>{translator.__('chat_members_help')}</p>
    </>
  );
}

/**
 * Shows the group picker. A picked group replaces the previous one, because the form holds a
 * single group and not a list.
 */
function Group({ form, lookups: { groups }, onChange }: MembersFieldProps) {
  return (
    <>
      <p className={styles.help}>{translator.__('chat_members_group_help')}</p>
      <GroupPicker
        group={form.group}
        query={groups.query}
        found={groups.found}
        searching={groups.isSearching}
        onQuery={groups.setQuery}
        onPick={(group) => onChange({ group })}
      />
    </>
  );
}

export function MembersField(props: MembersFieldProps) {
  const { form, lookups, onChange, onFilled, onImport } = props;
  const { source, group } = form;
  const canCopy = useSelector(selectMemberCopyAvailable);
  const canFollow = useSelector(selectCanCreateSyncedChannels);
  const id = useId();
  // The clicked button of an import disappears with the import, so the search field gets the keyboard focus.
  // biome-ignore lint/correctness/useExhaustiveDependencies: must run when the import closes
  useEffect(() => {
    // The focus is on the body when the focused element was removed. After a click on a radio
    // button the focus is still on that button, so it is not taken away. The id is given to the
    // people picker, so for the other sources no element is found and nothing happens.
    if (document.activeElement === document.body) document.getElementById(id)?.focus({ preventScroll: true });
  }, [id, source]);
  // Picking people is possible for everyone. The other two sources depend on the store, and with a
  // single source a plain label replaces the radio buttons.
  const sources: MemberSource[] = [
    'people',
    ...(canCopy ? ['copy' as const] : []),
    ...(canFollow ? ['group' as const] : []),
  ];
  const choose = (chosen: string) => {
    onChange({ source: chosen as MemberSource });
    const { found, isSearching, searchNow } = lookups.groups;
    // Fills the group list without waiting for typing. No search starts if a group is already
    // picked, groups are listed or a search is running. After a failed search the list is empty,
    // so choosing this source again also tries again.
    if (chosen === 'group' && !group && found.groups.length === 0 && !isSearching) searchNow();
  };
  const label = translator.__('chat_members_add_people');
  return (
    <div className={styles.members}>
      {sources.length > 1 ? (
        <Radio.Group label={label} value={source} onChange={choose}>
          <div className={styles.choices}>
            {sources.map((each) => (
              <Radio key={each} value={each} label={translator.__(sourceLabels[each])} />
            ))}
          </div>
        </Radio.Group>
      ) : (
        <Input.Label htmlFor={id}>{label}</Input.Label>
      )}
      {source === 'people' && <People {...props} id={id} />}
      {source === 'group' && <Group {...props} />}
      {source === 'copy' && (
        <MemberImport
          purpose="channel"
          paste={false}
          copy
          copyLabelHidden
          onFilled={onFilled}
          onUse={onImport}
          onClose={() => onChange({ source: 'people' })}
        />
      )}
    </div>
  );
}
