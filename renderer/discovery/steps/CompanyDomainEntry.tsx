/*
 * Draws the step where the user types the company's web address. It keeps no state of its own: the
 * text, the result of the check and the error arrive as props, and each edit goes back to the
 * parent through `onDomainChange`. The result of the check picks both the line under the field and
 * the label of the button.
 */
import { Button, TextInput } from '@mantine/core';
import { CircleCheck, CircleX } from 'lucide-react';
import type { SubmitEvent } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import type { DomainCheck } from '../discoverySlice';
import { fillSigns } from '../fillSigns';
import { BackLink, StepError, StepHeading } from './stepParts';
import styles from './steps.module.css';

interface CompanyDomainEntryProps {
  domain: string;
  check: DomainCheck;
  companyName: string;
  isBusy: boolean;
  errorText?: string;
  onDomainChange: (text: string) => void;
  onSubmit: () => void;
  onBack: () => void;
}

/** Removes characters that can't be part of a web address. */
const onlyAddress = (text: string) => text.replace(/[^A-Za-z0-9.:/-]/g, '').toLowerCase();

function CheckLine({ check, companyName }: { check: DomainCheck; companyName: string }) {
  // `lines` has no entry for `idle`, so this return must stay ahead of the lookup below.
  if (check === 'idle') return null;
  const lines = {
    checking: { sign: <Spinner size={16} />, text: translator.__('checking_that_domain') },
    ok: {
      sign: <Icon icon={CircleCheck} className={styles.good} />,
      text: fillSigns('domain_resolves', { company: companyName }),
    },
    not_found: { sign: <Icon icon={CircleX} className={styles.bad} />, text: translator.__('domain_not_found') },
    unreachable: { sign: <Icon icon={CircleX} className={styles.bad} />, text: translator.__('discovery_unreachable') },
  };
  const { sign, text } = lines[check];
  return (
    <p className={styles.status} role="status">
      {sign}
      {text}
    </p>
  );
}

export function CompanyDomainEntry(props: CompanyDomainEntryProps) {
  const { domain, check, companyName, isBusy, errorText, onDomainChange, onSubmit, onBack } = props;
  // Blocks the back link and the submission while the address is being checked. The text field
  // stays editable meanwhile.
  const isWorking = isBusy || check === 'checking';
  // The result of the check does not matter here. An address that was `not_found`, `unreachable`
  // or not checked yet can still be submitted, so `onSubmit` must cope with it.
  const canSubmit = domain.trim() !== '' && !isWorking;
  const submit = (event: SubmitEvent) => {
    // Without this, the browser would submit the form itself and reload the page.
    event.preventDefault();
    if (canSubmit) onSubmit();
  };
  return (
    <form className={styles.form} onSubmit={submit}>
      <BackLink disabled={isWorking} onClick={onBack} />
      <StepHeading title={translator.__('company_domain')}>{translator.__('company_domain_subtitle')}</StepHeading>
      <TextInput
        size="md"
        classNames={{ input: styles.address }}
        autoComplete="off"
        autoFocus
        aria-label={translator.__('company_domain')}
        placeholder={translator.__('company_domain_placeholder')}
        value={domain}
        onChange={(event) => onDomainChange(onlyAddress(event.currentTarget.value))}
      />
      <CheckLine check={check} companyName={companyName} />
      <StepError text={errorText} />
      <Button type="submit" size="md" disabled={!canSubmit} loading={isBusy}>
        {translator.__(check === 'ok' ? 'continue_word' : 'next_word')}
      </Button>
    </form>
  );
}
