/*
 * Renders the form for a new channel or, while `importText` is set, an import of members in its
 * place. The form's content lives in a stored entry that can outlast the dialog. Edits go through
 * `setForm`, many of them as partial changes that `change` merges in, and edits of the name or
 * topic are also passed to the lookups. Submitting converts the form and dispatches the request,
 * whose progress and error come back from the `create` state of the channels slice, as do the
 * similar channels.
 */
import { Radio, Textarea } from '@mantine/core';
import { useId, useRef, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { useUnfinishedEntry } from '../../composer/unsent/useUnfinishedEntry';
import { chooseByDescription } from '../../foundation/controls/chooseByDescription';
import { DiscardChangesDialog } from '../../foundation/controls/DiscardChangesDialog';
import { useSubmitWhenAdded } from '../../foundation/searching/submitWhenAdded';
import type { AppDispatch } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { selectChannelCreate, selectMemberImportAvailable } from '../channelsSelectors';
import { closeCreateChannel, createChannelAsync } from '../createChannel';
import { ChannelDialog, ChannelForm } from '../dialogs/ChannelDialog';
import type { ImportResult } from '../memberImport/importOutcome';
import { MemberImport } from '../memberImport/MemberImport';
import { MemberImportLink } from '../memberImport/MemberImportLink';
import styles from './CreateChannelModal.module.css';
import {
  CHANNEL_TOPIC_LENGTH,
  type CreateChannelForm,
  canCreate,
  emptyForm,
  type Posting,
  toNewChannel,
  withImport,
  withPosting,
} from './createChannelForm';
import { MembersField } from './MembersField';
import { NameField } from './NameField';
import { SimilarChannels } from './SimilarChannels';
import { FORM, unfinishedChannel } from './unfinishedChannel';
import { useCreateChannelLookups } from './useCreateChannelLookups';

/**
 * `label`, `description` and the texts in `options` are translation keys, not finished text.
 * `onChange` reports a plain string, so callers convert it to their own type.
 */
interface ChoiceProps {
  label: string;
  value: string;
  options: readonly (readonly [value: string, label: string, help?: string])[];
  description?: string;
  onChange: (value: string) => void;
}

/**
 * The order of the wrapper's parts puts the description below the radios. Each radio's wrapper has
 * its own click handler because the help text isn't part of the radio's label, so the label alone
 * wouldn't react to a click there.
 */
function Choice({ label, value, options, description, onChange }: ChoiceProps) {
  return (
    <Radio.Group
      label={translator.__(label)}
      description={description && translator.__(description)}
      inputWrapperOrder={['label', 'input', 'description', 'error']}
      value={value}
      onChange={onChange}
    >
      <div className={styles.choices}>
        {options.map(([option, optionLabel, help]) => (
          <Radio
            key={option}
            value={option}
            label={translator.__(optionLabel)}
            description={help && translator.__(help)}
            wrapperProps={{ onClick: chooseByDescription }}
          />
        ))}
      </div>
    </Radio.Group>
  );
}

const visibilities = [
  ['public', 'chat_channel_public', 'chat_channel_public_help'],
  ['private', 'chat_channel_private', 'chat_channel_private_help'],
] as const;

const postings = [
  ['B', 'chat_posting_everyone'],
  ['G', 'chat_posting_admins'],
] as const;

/**
 * The dialog that creates a channel. Mount it only while it is open. If the app was closed while the form was
 * unfinished, the form is restored.
 */
export function CreateChannelModal() {
  const dispatch = useDispatch<AppDispatch>();
  const { submitting, error, similar } = useSelector(selectChannelCreate);
  const canImport = useSelector(selectMemberImportAvailable);
  const [begun, write] = useUnfinishedEntry(unfinishedChannel, FORM);
  const form: CreateChannelForm = begun ?? emptyForm;
  /** When set, the dialog shows an import instead of the form. The import starts with this text. */
  const [importText, setImportText] = useState<string | null>(null);
  // Reported by the import and by the members field, and passed on as `hasMuch` in both views.
  const [hasList, setHasList] = useState(false);
  const lookups = useCreateChannelLookups();
  const importHelpId = useId();
  // Holds the newest form between renders. Two changes before the next render, say of the topic
  // and then of `isPublic`, would otherwise both start from the same `form`, and the second would
  // undo the first.
  const latest = useRef(form);
  const setForm = (next: CreateChannelForm) => {
    latest.current = next;
    // The list of people is copied, so the entry given to `write` doesn't share its array with the
    // form in `latest`.
    write({ ...next, people: [...next.people] });
  };
  const change = (changes: Partial<CreateChannelForm>) => setForm({ ...latest.current, ...changes });
  const close = () => dispatch(closeCreateChannel());
  // Merges the import into the form and then shows the form again. A lookup runs only if the
  // import changed something: `nameTyped` gets both the name and the topic, so `topicTyped` is
  // needed only when the topic alone differs.
  const takeImport = (result: ImportResult) => {
    const next = withImport(form, result);
    setForm(next);
    setImportText(null);
    if (next.name !== form.name) lookups.nameTyped(next.name, next.topic);
    else if (next.topic !== form.topic) lookups.topicTyped(next.name, next.topic);
  };
  // The search text goes to the hook only while the members come from people. With a group as the
  // source, text left in that search is not passed on.
  const {
    send: create,
    isWaiting,
    leftOutProps,
  } = useSubmitWhenAdded(
    () => {
      // The form can still hold a group when another source is selected, so its name is used only
      // when the source is a group.
      const groupName = form.source === 'group' ? form.group?.name : undefined;
      void dispatch(createChannelAsync(toNewChannel(form), groupName));
    },
    form.source === 'people' ? lookups.people.query : '',
  );
  const frame = { title: translator.__('chat_create_a_channel'), testId: 'create-channel', submitting, onClose: close };
  // The import link starts with an empty text, so only null may mean that no import is shown.
  if (importText !== null) {
    const goBack = () => setImportText(null);
    return (
      // Closing the import returns to the form, which keeps its content.
      <ChannelDialog {...frame} size="lg" hasMuch={hasList} onClose={goBack}>
        <MemberImport
          purpose="channel"
          layout="modal"
          copy={false}
          initialText={importText}
          onFilled={setHasList}
          onUse={takeImport}
          onClose={goBack}
        />
      </ChannelDialog>
    );
  }
  // A topic of blanks doesn't count as content here, and neither does a name alone.
  return (
    <ChannelDialog {...frame} size="lg" hasMuch={form.topic.trim() !== '' || form.people.length > 0 || hasList}>
      <ChannelForm
        error={error}
        submitting={submitting}
        submitLabel={translator.__(submitting || isWaiting ? 'chat_creating' : 'chat_create_channel')}
        canSubmit={canCreate(form)}
        onSubmit={create}
        onClose={close}
      >
        {canImport && (
          <div>
            <MemberImportLink describedBy={importHelpId} onClick={() => setImportText('')} />
            <p id={importHelpId} className={styles.help}>
              {translator.__('chat_import_fills_channel')}
            </p>
          </div>
        )}
        <NameField
          name={form.name}
          isPublic={form.isPublic}
          look={form.look}
          suggestion={lookups.suggestion}
          onName={(name) => {
            // `form` still has the name from the last render, so the lookup gets the typed one
            // directly.
            change({ name });
            lookups.nameTyped(name, form.topic);
          }}
          onLook={(look) => change({ look })}
        />
        {/* The topic comes first, so that Tab leads from the name to it. The similar channels are shown above it. */}
        <div className={styles.topic}>
          <Textarea
            label={
              <>
                {translator.__('chat_channel_topic')}{' '}
                <small className={styles.optional}>{translator.__('chat_optional')}</small>
              </>
            }
            placeholder={translator.__('chat_channel_topic_placeholder')}
            autosize
            maxRows={4}
            dir="auto"
            maxLength={CHANNEL_TOPIC_LENGTH}
            value={form.topic}
            onChange={({ currentTarget }) => {
              change({ topic: currentTarget.value });
              lookups.topicTyped(form.name, currentTarget.value);
            }}
          />
          <SimilarChannels channels={similar} />
        </div>
        <Choice
          label="chat_who_can_find_it"
          value={form.isPublic ? 'public' : 'private'}
          options={visibilities}
          onChange={(value) => change({ isPublic: value === 'public' })}
        />
        <Choice
          label="chat_who_can_post"
          description="chat_posting_help"
          value={form.posting}
          options={postings}
          onChange={(posting) => setForm(withPosting(form, posting as Posting))}
        />
        <MembersField
          form={form}
          lookups={lookups}
          onChange={change}
          onFindAll={canImport ? setImportText : undefined}
          onFilled={setHasList}
          onImport={takeImport}
        />
      </ChannelForm>
      <DiscardChangesDialog {...leftOutProps} />
    </ChannelDialog>
  );
}
