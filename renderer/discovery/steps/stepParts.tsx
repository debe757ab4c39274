/*
 * Holds the pieces that the steps of the sign-in share, so that they look and behave alike: the
 * way back, the heading, the error box and the button for a company. None of them keeps state;
 * clicks go straight to the callback of the step.
 */
import { Alert } from '@mantine/core';
import { ArrowLeft, ChevronRight, CircleAlert } from 'lucide-react';
import type { ReactNode, Ref } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { CompanyMatch } from '../companyMatches';
import { CompanyLogoTile } from './CompanyLogoTile';
import styles from './steps.module.css';

interface BackLinkProps {
  /**
   * A translation key, not the text to show: `BackLink` translates it itself, so callers pass for
   * example `cancel_word`.
   */
  label?: string;
  disabled?: boolean;
  onClick: () => void;
}

/**
 * The explicit type `button` matters, because steps place this link inside their forms, where a
 * plain button would submit the form.
 */
export function BackLink({ label = 'back_word', disabled = false, onClick }: BackLinkProps) {
  return (
    <button
      type="button"
      className={`${controls.link} ${styles.back}`}
      data-way-back
      disabled={disabled}
      onClick={onClick}
    >
      <Icon icon={ArrowLeft} size={16} />
      {translator.__(label)}
    </button>
  );
}

/**
 * Unlike the label of `BackLink`, the title must be translated already. Without children, the
 * paragraph is left out.
 */
export function StepHeading({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <header className={styles.heading}>
      <h2>{title}</h2>
      {children && <p>{children}</p>}
    </header>
  );
}

interface StepErrorProps {
  title?: string;
  text: string | null | undefined;
  /**
   * Points to the box while there is a text, and is null otherwise. `SignInPad` uses it to scroll
   * to the error.
   */
  ref?: Ref<HTMLDivElement>;
}

/**
 * Callers can render this unconditionally: null, undefined and an empty text all show nothing. As
 * the alert then enters the page together with its text, screen readers announce it.
 */
export function StepError({ title, text, ref }: StepErrorProps) {
  if (!text) return null;
  return (
    <Alert ref={ref} color="red" variant="light" title={title} icon={<Icon icon={CircleAlert} />} role="alert">
      <span className={styles.errorText}>{text}</span>
    </Alert>
  );
}

/**
 * Both lines under the name are optional. The picker passes the host as `address`, the search by
 * name passes `detail`.
 */
interface CompanyButtonProps {
  company: CompanyMatch;
  detail?: string | null;
  address?: string;
  onPick: (company: CompanyMatch) => void;
}

/**
 * Hands the whole company to `onPick`, not just its id. The `title` attributes show the full texts
 * on hover, which helps when a long one doesn't fit.
 */
export function CompanyButton({ company, detail, address, onPick }: CompanyButtonProps) {
  return (
    <button type="button" className={styles.company} onClick={() => onPick(company)}>
      <CompanyLogoTile name={company.name} logoUrl={company.logoUrl} size={40} />
      <span className={styles.companyName}>
        <strong title={company.name}>{company.name}</strong>
        {detail && <small title={detail}>{detail}</small>}
        {address && (
          <small className={styles.address} title={address}>
            {address}
          </small>
        )}
      </span>
      <Icon icon={ChevronRight} className={styles.chevron} />
    </button>
  );
}
