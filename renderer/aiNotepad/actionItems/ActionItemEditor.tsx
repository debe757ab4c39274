import { Button, TextInput } from '@mantine/core';
import { X } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useUnfinishedEntry } from '../../composer/unsent/useUnfinishedEntry';
import controls from '../../foundation/controls/controls.module.css';
import { DateInput } from '../../foundation/controls/DateInput';
import { DiscardChangesDialog } from '../../foundation/controls/DiscardChangesDialog';
import { focusHalfTyped } from '../../foundation/controls/focusHalfTyped';
import { Icon } from '../../foundation/controls/Icon';
import { isPaste, isText } from '../../foundation/inputGuard/writing';
import { useSubmitWhenAdded } from '../../foundation/searching/submitWhenAdded';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { ActionItemChanges } from '../records/actionItemRecords';
import type { ShareCandidate } from '../records/sharingRecords';
import { PersonSearchField } from '../sharing/PersonSearchField';
import { usePeopleSearch } from '../sharing/usePeopleSearch';
import styles from './ActionItems.module.css';
import { type ItemFields, type ItemInNote, isItemSaving, markItemSaving, unfinishedItems } from './unfinishedItems';

const MAX_CHARS = 500;

interface ActionItemEditorProps {
  /** Key under which unsaved text is stored: the ID of the item, or a temporary key for a new item. */
  place: string;
  /** Undefined for a new item. */
  initial?: ItemFields;
  changed?: ItemInNote;
  onSearchPeople: (query: string) => Promise<readonly ShareCandidate[]>;
  /** Called with the changed fields only. Resolves to true when they were saved. */
  onSave: (changes: ActionItemChanges) => Promise<boolean>;
  onCancel: () => void;
  /** Called when the user keeps typing while a new item is being saved. The text then belongs to the next item. */
  onNext?: () => void;
  /**
   * `data-draft` of the text field. If React replaces the field during typing, the next letters go to the new field
   * with the same `data-draft`.
   */
  draft?: string;
}

const nothingYet: ItemFields = { title: '', dueDate: '', assignee: null };

/** True for a letter or a paste, which start a new item. False for Space, which presses the focused button. */
export const beginsItem = ({ nativeEvent }: KeyboardEvent): boolean =>
  (isText(nativeEvent) || isPaste(nativeEvent)) && !/^( |Enter|Backspace|Delete)$/.test(nativeEvent.key);

export function ActionItemEditor(props: ActionItemEditorProps) {
  const { place, initial, changed, onSearchPeople, onSave, onCancel, onNext, draft } = props;
  const before = initial ?? nothingYet;
  const [begun, write] = useUnfinishedEntry(unfinishedItems, place);
  const [isReturned] = useState(begun !== null);
  const { title, dueDate, assignee } = { ...before, ...begun };
  const [isSaving, setSaving] = useState(false);
  // Ignores changes while the item is being saved, because the request doesn't contain them.
  const change = (changes: Partial<ItemFields>) => !isItemSaving(place) && write({ ...begun, ...changes, changed });
  const editor = useRef<HTMLFormElement>(null);
  const text = useRef<HTMLInputElement>(null);
  const people = usePeopleSearch(onSearchPeople);
  const assigneeLabel = translator.__('ai_notepad_action_item_assignee_label');
  useEffect(() => {
    if (!isReturned) text.current?.focus();
  }, [isReturned]);
  const cancel = () => {
    write(null);
    onCancel();
  };

  const written = title.trim();
  const canSave = written !== '' && !isSaving;
  async function save(): Promise<void> {
    if (!canSave || focusHalfTyped(editor.current)) return;
    const changes: ActionItemChanges = {
      ...((!initial || written !== before.title) && { title: written }),
      ...(dueDate !== before.dueDate && { due_date: dueDate || null }),
      ...(assignee?.id !== before.assignee?.id && { assignee_user_id: assignee?.id ?? null }),
    };
    if (!Object.keys(changes).length) return cancel();
    // Focuses the text field, because the pressed button is disabled while saving and would lose the keyboard focus.
    if (editor.current?.contains(document.activeElement)) text.current?.focus();
    setSaving(true);
    const isSaved = await markItemSaving(place, onSave(changes));
    setSaving(false);
    if (isSaved) write(null);
  }
  const { send, isWaiting, leftOutProps } = useSubmitWhenAdded(() => void save(), assignee ? '' : people.query);
  function onKeyDown(event: KeyboardEvent): void {
    if (isItemSaving(place) && beginsItem(event)) onNext?.();
    if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    const { target } = event;
    const hasOwnEnter = people.query.trim() ? '[data-people-picker], button' : 'button';
    if (event.key === 'Enter' && target instanceof Element && target.closest(hasOwnEnter)) return;
    event.preventDefault();
    event.stopPropagation();
    if (event.key === 'Enter') send();
    else if (!isSaving) cancel();
  }

  return (
    <>
      <form
        ref={editor}
        className={styles.editor}
        noValidate
        onSubmit={(event) => event.preventDefault()}
        onKeyDown={onKeyDown}
        data-testid="action-item-editor"
      >
        <TextInput
          ref={text}
          size="xs"
          dir="auto"
          autoComplete="off"
          maxLength={MAX_CHARS}
          data-draft={draft}
          aria-label={translator.__('ai_notepad_action_item_text_label')}
          placeholder={translator.__('ai_notepad_action_item_text_placeholder')}
          value={title}
          onChange={({ currentTarget }) => change({ title: currentTarget.value })}
        />
        <div className={styles.fields}>
          <DateInput
            type="date"
            size="xs"
            className={styles.date}
            aria-label={translator.__('ai_notepad_action_item_due_label')}
            title={translator.__('ai_notepad_action_item_due_label')}
            value={dueDate}
            onChange={(date) => change({ dueDate: date })}
          />
          <div className={styles.assignee} data-people-picker>
            {assignee ? (
              <span className={styles.chip}>
                <span dir="auto">{assignee.name || assigneeLabel}</span>
                <button
                  type="button"
                  className={`${controls.iconButton} ${controls.small}`}
                  aria-label={translateFormat('ai_notepad_action_item_unassign', { name: assignee.name ?? '' }).trim()}
                  onClick={() => {
                    flushSync(() => change({ assignee: null }));
                    // Focuses the search field that replaces the chip, because most users choose somebody else next.
                    editor.current?.querySelector<HTMLElement>('[data-people-picker] input')?.focus();
                  }}
                >
                  <Icon icon={X} size={14} />
                </button>
              </span>
            ) : (
              <PersonSearchField
                size="sm"
                ariaLabel={assigneeLabel}
                value={people.query}
                onQueryChange={people.setQuery}
                results={people.results}
                showResults={people.query.trim() !== ''}
                onPick={({ user_id: id, name }) => {
                  change({ assignee: { id: String(id), name } });
                  people.setQuery('');
                  // The search field disappears once an assignee is chosen, so the keyboard focus moves to the item's
                  // text.
                  if (document.activeElement?.closest('[data-people-picker]')) text.current?.focus();
                }}
              />
            )}
          </div>
          <span className={styles.answers}>
            <Button size="xs" variant="default" disabled={isSaving} onClick={cancel}>
              {translator.__('ai_notepad_cancel')}
            </Button>
            <Button size="xs" disabled={!written} loading={isSaving || isWaiting} onClick={send}>
              {translator.__('ai_notepad_save')}
            </Button>
          </span>
        </div>
      </form>
      <DiscardChangesDialog {...leftOutProps} />
    </>
  );
}
