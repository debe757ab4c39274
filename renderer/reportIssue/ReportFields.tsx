/*
 * Assembles the editable part of the report: kind, contact details, summary, description,
 * questions for the kind, attachments and diagnostics. All inputs are controlled by the draft, and
 * edits travel up as partial changes that replace whole top-level properties of it. Nested objects
 * are therefore merged here before they are passed on.
 */
import { Textarea, TextInput } from '@mantine/core';
import { Bug, CircleHelp, Lightbulb } from 'lucide-react';
import { Icon } from '../foundation/controls/Icon';
import { translator } from '../foundation/text/translator';
import { AttachmentsField } from './AttachmentsField';
import { DiagnosticsSwitches } from './DiagnosticsSwitches';
import styles from './HelpSupportForm.module.css';
import { KindQuestions } from './KindQuestions';
import { isContactEmailInvalid, type ReportDraft } from './reportDraft';
import { type ReportKind, reportKindById, reportKinds } from './reportTables';

/**
 * Indexed by the id of each entry in reportKinds, so a new kind needs an icon here.
 */
const kindIcons = { problem: Bug, question: CircleHelp, idea: Lightbulb };

function KindButtons({ kind, onChange }: { kind: ReportKind; onChange: (kind: ReportKind) => void }) {
  return (
    <fieldset className={styles.kinds} aria-label={translator.__('help_kind_label')}>
      {reportKinds.map(({ id, labelKey }) => (
        <button key={id} type="button" aria-pressed={id === kind} onClick={() => onChange(id)}>
          <Icon icon={kindIcons[id]} size={16} />
          {translator.__(labelKey)}
        </button>
      ))}
    </fieldset>
  );
}

interface ContactFieldsProps {
  draft: ReportDraft;
  /**
   * Gets the complete contact, not just the edited half, because it replaces the contact in the
   * draft.
   */
  onChange: (contact: ReportDraft['contact']) => void;
}

/**
 * Asks for a name and an email address, and is shown only without a sign-in. The name has
 * data-autofocus only while it is empty. The attribute is left out with undefined, because React
 * would write false as the text "false" and the attribute would still be present.
 */
function ContactFields({ draft, onChange }: ContactFieldsProps) {
  const { contact } = draft;
  const isInvalid = isContactEmailInvalid(draft);
  return (
    <div className={styles.contact}>
      <p>{translator.__('report_issue_contact_note')}</p>
      <TextInput
        data-autofocus={!contact.name || undefined}
        label={translator.__('report_issue_your_name')}
        autoComplete="name"
        maxLength={100}
        value={contact.name}
        onChange={(event) => onChange({ ...contact, name: event.currentTarget.value })}
      />
      <TextInput
        type="email"
        label={translator.__('report_issue_your_email')}
        autoComplete="email"
        maxLength={200}
        error={isInvalid && translator.__('report_issue_email_invalid')}
        value={contact.email}
        onChange={(event) => onChange({ ...contact, email: event.currentTarget.value })}
      />
    </div>
  );
}

/**
 * onKindChange is separate from onChange because a new kind is more than a changed property:
 * ReportIssue handles it with withKind.
 */
export interface ReportFieldsProps {
  draft: ReportDraft;
  signedIn: boolean;
  onChange: (changes: Partial<ReportDraft>) => void;
  onKindChange: (kind: ReportKind) => void;
  onAddFiles: (files: File[]) => void;
  onRemoveAttachment: (id: string) => void;
}

/**
 * Each answer is spread over the existing ones before it goes up. If only { severity } were sent
 * as the answers, it would wipe the other answers, because the parent merges just the top level of
 * the draft. Props that aren't named here, such as those the form adds, end up in actions and are
 * ignored.
 */
export function ReportFields({ draft, signedIn, onChange, ...actions }: ReportFieldsProps) {
  // Supplies the label of the summary and the hint in the description, so both texts change with
  // the kind.
  const kind = reportKindById(draft.kind);
  return (
    <>
      <KindButtons kind={draft.kind} onChange={actions.onKindChange} />
      {!signedIn && <ContactFields draft={draft} onChange={(contact) => onChange({ contact })} />}
      <TextInput
        data-autofocus
        label={translator.__(kind.summaryLabelKey)}
        maxLength={200}
        value={draft.summary}
        onChange={(event) => onChange({ summary: event.currentTarget.value })}
      />
      <Textarea
        rows={5}
        label={translator.__('report_issue_description_label')}
        placeholder={translator.__(kind.descriptionHintKey)}
        value={draft.description}
        onChange={(event) => onChange({ description: event.currentTarget.value })}
      />
      <KindQuestions
        kind={draft.kind}
        answers={draft.answers}
        onChange={(answer) => onChange({ answers: { ...draft.answers, ...answer } })}
      />
      <AttachmentsField
        attachments={draft.attachments}
        notices={draft.attachmentNotices}
        onAdd={actions.onAddFiles}
        onRemove={actions.onRemoveAttachment}
      />
      <DiagnosticsSwitches draft={draft} onChange={onChange} />
    </>
  );
}
