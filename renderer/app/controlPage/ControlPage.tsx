/*
 * Lays samples of the shared controls out on one long page, so that their looks and states can be
 * compared by eye. The constants at the top hold the sample data, and one small component per
 * section turns them into controls, which `ControlPage` stacks in a fixed order. State stays
 * inside the section that needs it, so the sections don't affect each other. The handlers written
 * here only change that state, go through the discard guard, show a toast or do nothing.
 */
import {
  Alert,
  Badge,
  Button,
  Checkbox,
  Divider,
  NativeSelect,
  Radio,
  Switch,
  Textarea,
  TextInput,
  Tooltip,
} from '@mantine/core';
import { Copy, MessageCircle, Pencil, Trash2, TriangleAlert } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { AppLogoMark } from '../../foundation/controls/AppLogoMark';
import controls from '../../foundation/controls/controls.module.css';
import { DateInput } from '../../foundation/controls/DateInput';
import { DesktopDrawer } from '../../foundation/controls/DesktopDrawer';
import { DiscardChangesDialog } from '../../foundation/controls/DiscardChangesDialog';
import { DropdownSelectBox } from '../../foundation/controls/DropdownSelectBox';
import { FilterChoice } from '../../foundation/controls/FilterChoice';
import { Icon } from '../../foundation/controls/Icon';
import { LastUpdateNotice } from '../../foundation/controls/LastUpdateNotice';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { PasswordField } from '../../foundation/controls/PasswordField';
import { ProfileImage } from '../../foundation/controls/ProfileImage';
import { RenderFailed } from '../../foundation/controls/RenderFailed';
import { SearchedSelect } from '../../foundation/controls/SearchedSelect';
import { SearchField } from '../../foundation/controls/SearchField';
import { Spinner } from '../../foundation/controls/Spinner';
import { useDiscardGuard } from '../../foundation/controls/useDiscardGuard';
import { ConfirmDialog } from '../../foundation/dialogs/ConfirmDialog';
import type { ConfirmRequest, Notice } from '../../foundation/dialogs/confirmDialogSlice';
import { MatchList } from '../../foundation/searching/MatchList';
import { useMatches } from '../../foundation/searching/useMatches';
import { showToast, type ToastKind } from '../../foundation/utils/showToast';
import styles from './ControlPage.module.css';
import { MessageBodies } from './MessageBodies';

/**
 * Builds the names of CSS custom properties: 'window' becomes `--surface-window`. They are spread
 * into `colours` below, after the plain `--surface`.
 */
const surfaces = ['window', 'panel', 'raised', 'hover', 'pressed'].map((name) => `--surface-${name}`);
/**
 * Each name serves three times in `ControlPage`: as the React key, inside `var()` for the
 * background, and, without its two dashes, as the label, so `--accent` reads "accent". Names must
 * therefore be unique. A name that the stylesheets don't define gives a transparent swatch, not an
 * error.
 */
const colours = [
  '--surface',
  ...surfaces,
  '--accent',
  '--accent-surface',
  '--danger',
  '--danger-surface',
  '--warning-surface',
  '--success',
];
/**
 * Each name completes a `--text-…` property that is used as the whole `font` shorthand, as in
 * `font: var(--text-caption)`. The property must therefore hold at least a size and a family; a
 * size alone would be invalid there.
 */
const types = ['caption', 'small', 'body', 'strong', 'title', 'heading'];
/**
 * Used for the profile pictures, the person search and the colleague list. The names double as
 * React keys and as option values, so they must differ from each other. They cover a short name,
 * letters with diacritics, a name without spaces or Latin letters, and one long enough to test
 * wrapping or cutting.
 */
const people = ['Ann Lee', 'Çağla Öz', '王小明', 'Maximiliane von Hohenberg-Wittelsbach'];
/**
 * The type rejects a word that is not a toast kind, but it doesn't notice a missing one, so a new
 * kind has to be added here by hand.
 */
const toasts: ToastKind[] = ['success', 'error', 'warning', 'info'];

/**
 * The key is both the text of the button in `Dialogs` and the name by which the chosen request is
 * looked up. The ids and the group name are samples: `Dialogs` passes a confirm handler that only
 * closes the dialog.
 */
const dialogs: Record<string, ConfirmRequest | Notice> = {
  Notice: { kind: 'notice', title: 'Error', message: 'The file could not be read.', html: false, errorIcon: false },
  Question: { kind: 'leaveGroup', chatId: 'G1', teamId: 1, teamName: 'Design review' },
  'Typed question': { kind: 'deleteGroup', chatId: 'G1', teamId: 1, teamName: 'Design review' },
  'Long question': { kind: 'markAllAsRead' },
};

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className={styles.section}>
      <h2>{title}</h2>
      {children}
    </section>
  );
}

/**
 * The buttons have no click handlers, so they show only their looks. The select box is always
 * given the title 'auto' and an empty `onSelect`, so choosing an entry doesn't change that title.
 * The `gradientId` of the logo ends up in the document, where ids must be unique, so a second logo
 * on this page needs another one.
 */
function Buttons() {
  return (
    <Section title="Buttons">
      <div className={styles.row}>
        <Button>Save</Button>
        <Button variant="default">Cancel</Button>
        <Button variant="subtle">Learn more</Button>
        <Button color="red">Delete</Button>
        <Button disabled>Save</Button>
        <Button loading>Save</Button>
        <Button size="md">Continue</Button>
        <Button size="compact-sm">Restart to update</Button>
        <Button size="xs">Create event</Button>
        <Button size="xs" variant="outline" color="red">
          Forget everything
        </Button>
      </div>
      <div className={styles.row}>
        <span>
          The list could not be read.{' '}
          <button type="button" className={controls.link}>
            Retry
          </button>
        </span>
        <button type="button" className={controls.link}>
          <Icon icon={Pencil} size={14} /> Rename
        </button>
        <button type="button" className={controls.link} disabled>
          See all
        </button>
        {['blue', 'red', 'yellow', 'green', 'gray'].map((colour) => (
          <Badge key={colour} color={colour}>
            {colour}
          </Badge>
        ))}
      </div>
      <div className={styles.row}>
        <ActionsDropdown label="More actions">
          <ActionsDropdownItem icon={<Icon icon={Pencil} />} label="Edit" hint="E" />
          <ActionsDropdownItem icon={<Icon icon={Copy} />} label="Copy link" checked />
          <ActionsDropdownItem icon={<Icon icon={Trash2} />} label="Delete" danger />
        </ActionsDropdown>
        <DropdownSelectBox
          id="gallery"
          title="auto"
          list={['auto', 'light_theme', 'dark_theme'].map((title) => ({ title, value: title }))}
          onSelect={() => {}}
        />
        <Tooltip label="A tooltip says what a glyph means">
          <Button variant="default">Point at me</Button>
        </Tooltip>
        <Spinner size={20} />
        <AppLogoMark size={28} gradientId="gallery" />
      </div>
    </Section>
  );
}

/**
 * A search field with its list of matches. The query filters `people`, `useMatches` turns the
 * result into one set of props for the field and one for the list, and taking a match writes back
 * into the query.
 */
function PersonSearch() {
  // Starts with a query that has matches, so there is something to list without typing.
  const [query, setQuery] = useState('an');
  // Ignores case but not diacritics: 'an' finds "Ann Lee" and "Maximiliane von
  // Hohenberg-Wittelsbach", while 'cagla' doesn't find "Çağla Öz". An empty query matches all four
  // names, because every string includes the empty one.
  const found = people.filter((name) => name.toLowerCase().includes(query.toLowerCase()));
  const { fieldProps, listProps } = useMatches({
    query,
    matches: found.map((name) => ({
      key: name,
      name,
      detail: 'Acme',
      picture: <ProfileImage name={name} svgSize={24} />,
      // The full name becomes the query, so the next render filters the list down to that one
      // person.
      take: () => setQuery(name),
    })),
  });
  // `fieldProps` is spread last, so a prop in it replaces one of the same name written before it.
  // Keep this in mind when adding props to the field.
  return (
    <div>
      <TextInput
        label="Person"
        value={query}
        onChange={({ currentTarget }) => setQuery(currentTarget.value)}
        {...fieldProps}
      />
      <MatchList {...listProps} label="People" />
    </div>
  );
}

/**
 * Pairs in which both parts are the same text. `as const` makes each a tuple of two; without it,
 * the type would be an array of any length.
 */
const kinds = ['All', 'Videos', 'Screenshots'].map((kind) => [kind, kind] as const);

/**
 * Shows the checkboxes, radio buttons and switches of the UI toolkit next to the browser's own checkboxes and radio
 * buttons.
 */
function Choices() {
  // Must start as one of the texts in `kinds`. It is the only state kept here: the boxes and
  // switches below use `defaultChecked` and keep their own.
  const [kind, setKind] = useState('All');
  // Renders the same row twice, first with everything off and then with everything on. The
  // browser's own radio buttons have no `name`, so they form no group, and choosing one doesn't
  // clear the other.
  return (
    <Section title="Choices">
      {[false, true].map((isOn) => (
        <div key={String(isOn)} className={styles.row}>
          <Checkbox label="Stay signed in on this computer" defaultChecked={isOn} />
          <Checkbox.Indicator checked={isOn} size="xs" />
          <Radio label="Everybody" defaultChecked={isOn} />
          <Switch label="Play a sound" defaultChecked={isOn} />
          <Switch label="Play a sound" defaultChecked={isOn} disabled />
          <input type="checkbox" aria-label="A row" defaultChecked={isOn} />
          <input type="checkbox" aria-label="A row" defaultChecked={isOn} disabled />
          <input type="radio" aria-label="A choice" defaultChecked={isOn} />
        </div>
      ))}
      <FilterChoice label="Kind" choices={kinds} value={kind} onChange={setKind} />
    </Section>
  );
}

/**
 * The date, the search text and the colleague are controlled by the state here; the other fields
 * keep their own values. The three "Name" fields show the same control empty, with an error and
 * disabled.
 */
function Fields() {
  const [text, setText] = useState('');
  // A fixed day in year-month-day form, so that the field looks the same whenever the page is
  // opened.
  const [date, setDate] = useState('2026-09-06');
  // Null means that nobody is chosen. The type has to be written out, because `useState(null)`
  // alone would accept nothing but null.
  const [colleague, setColleague] = useState<string | null>(null);
  return (
    <Section title="Fields">
      <div className={styles.fields}>
        <TextInput label="Name" placeholder="Company name" />
        <TextInput label="Name" defaultValue="acme" error="Nothing answers at that address." />
        <TextInput label="Name" defaultValue="acme" disabled />
        <PasswordField label="Password" defaultValue="secret" />
        <DateInput type="date" label="Date" value={date} onChange={setDate} />
        <SearchField placeholder="Find people" value={text} onChange={setText} onClear={() => setText('')} />
        <PersonSearch />
        <Textarea label="What happened?" autosize minRows={2} description="Support reads this first." />
        <NativeSelect label="Role" data={['Can view', 'Can edit']} />
        <SearchedSelect
          label="Colleague"
          data={people.map((name) => ({ value: name, label: name }))}
          value={colleague}
          onChange={setColleague}
        />
      </div>
    </Section>
  );
}

/**
 * The alerts and the failed-render notice are always visible, while a toast appears only after a
 * click on its button. The error texts are samples: nothing has failed, and the retry handler is
 * empty.
 */
function Messages() {
  return (
    <Section title="Messages">
      <div className={styles.row}>
        {toasts.map((kind) => (
          <Button key={kind} variant="default" onClick={() => showToast(`A ${kind} toast`, kind)}>
            Toast: {kind}
          </Button>
        ))}
      </div>
      <Alert color="red" title="Sign In Error" icon={<Icon icon={TriangleAlert} />}>
        Login id or password you entered is incorrect.
      </Alert>
      <Divider my="md" label="OR" />
      <Alert color="yellow" icon={<Icon icon={TriangleAlert} />}>
        Your session expired. Sign in again to continue.
      </Alert>
      <RenderFailed onRetry={() => {}} />
    </Section>
  );
}

/**
 * One `ConfirmDialog` serves all the sample requests. Which request is shown and whether the
 * dialog is open are separate states, so closing leaves the request in place and the dialog
 * doesn't lose its text while it closes.
 */
function Dialogs() {
  // The empty string is not a key of `dialogs`, so the request is null until a button is first
  // clicked.
  const [shown, setShown] = useState('');
  const [isOpen, setIsOpen] = useState(false);
  // Used for both confirming and cancelling, so that no answer carries out what the dialog asks
  // about.
  const close = () => setIsOpen(false);
  return (
    <Section title="Dialogs">
      <div className={styles.row}>
        {Object.keys(dialogs).map((name) => (
          <Button
            key={name}
            variant="default"
            onClick={() => {
              // React applies both updates in one render, so the dialog doesn't open with the
              // request of the previous click.
              setShown(name);
              setIsOpen(true);
            }}
          >
            {name}
          </Button>
        ))}
      </div>
      <ConfirmDialog isOpen={isOpen} request={dialogs[shown] ?? null} onConfirm={close} onCancel={close} />
    </Section>
  );
}

/**
 * Shows a drawer whose text must not be lost by accident. Opening sets the state directly, but
 * closing and going back both pass through the discard guard.
 */
function Drawers() {
  const [isOpen, setIsOpen] = useState(false);
  // Kept here and not inside the drawer, because the guard has to read it and closing has to reset
  // it.
  const [text, setText] = useState('');
  // Any text counts as a change, even a single space. With an empty field there is nothing to
  // discard.
  const { requestDiscard, discardDialogProps } = useDiscardGuard(text !== '', { resetKey: 'gallery' });
  // The closing is handed over as a callback, so the guard decides when it runs. Calling
  // `setIsOpen(false)` directly would skip the question.
  const close = () =>
    requestDiscard(() => {
      setIsOpen(false);
      // This component stays mounted when the drawer closes, so without this the discarded text
      // would be back at the next opening and would count as a change again.
      setText('');
    });
  // The two notices differ in their props: one has an error and is `populated`, the other has
  // neither. The discard dialog stands beside the drawer, not in it, so it doesn't depend on what
  // the drawer renders.
  return (
    <Section title="Drawers">
      <div className={styles.row}>
        <Button variant="default" onClick={() => setIsOpen(true)}>
          Open a drawer
        </Button>
      </div>
      <DesktopDrawer
        open={isOpen}
        title="Eight days of leave for Maximiliane von Hohenberg-Wittelsbach"
        close={close}
        back={close}
        browser={{ label: 'View full request', open: () => {} }}
      >
        <LastUpdateNotice loading error="The server could not be reached." retry={() => {}} populated />
        <LastUpdateNotice loading error={null} retry={() => {}} />
        <Textarea label="Reason" value={text} onChange={(event) => setText(event.currentTarget.value)} />
      </DesktopDrawer>
      <DiscardChangesDialog {...discardDialogProps} />
    </Section>
  );
}

/** Shows the shared controls in their main states. Add new controls here. */
export function ControlPage() {
  // The swatches and type samples refer to custom properties and not to fixed values, so they
  // follow the stylesheets without a change here. The three list placeholders cover loading, empty
  // and failed.
  return (
    <main className={styles.page}>
      <Section title="Type">
        {types.map((name) => (
          <div key={name} style={{ font: `var(--text-${name})` }}>
            {name}: The quick brown fox jumps over the lazy dog
          </div>
        ))}
      </Section>
      <Section title="Surfaces and colours">
        <div className={styles.row}>
          {colours.map((name) => (
            <span key={name} className={styles.swatch} style={{ background: `var(${name})` }}>
              {name.slice(2)}
            </span>
          ))}
        </div>
      </Section>
      <Buttons />
      <Fields />
      <Choices />
      <Messages />
      <Dialogs />
      <Drawers />
      <Section title="People">
        <div className={styles.row}>
          {people.map((name) => (
            <ProfileImage key={name} name={name} svgSize={36} />
          ))}
        </div>
      </Section>
      <Section title="Inside a message">
        <MessageBodies />
      </Section>
      <Section title="The placeholders of a list">
        <div className={styles.placeholders}>
          <ListPlaceholder state="loading" />
          <ListPlaceholder state="empty" icon={MessageCircle} text="No conversations yet" />
          <ListPlaceholder state="failed" text="The conversations could not be loaded." onRetry={() => {}} />
        </div>
      </Section>
    </main>
  );
}
