/*
 * Lets the user choose between several companies that were found for one email address. The list
 * comes from the parent and the chosen company goes back whole through `onPick`. While the parent
 * is busy, a spinner takes the place of the list, so a second company can't be picked in the
 * meantime.
 */
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import type { CompanyMatch } from '../companyMatches';
import { fillSigns } from '../fillSigns';
import { BackLink, CompanyButton, StepError, StepHeading } from './stepParts';
import styles from './steps.module.css';

interface CompanyPickerProps {
  companies: CompanyMatch[];
  /**
   * May be empty. The heading then uses the translated words for `that_address` instead.
   */
  email: string;
  isBusy: boolean;
  errorText?: string;
  onPick: (company: CompanyMatch) => void;
  onBack: () => void;
}

export function CompanyPicker({ companies, email, isBusy, errorText, onPick, onBack }: CompanyPickerProps) {
  // Fills the placeholder `$count` in the heading, so it matches the number of buttons below.
  const count = companies.length;
  return (
    <div className={styles.form}>
      <BackLink disabled={isBusy} onClick={onBack} />
      <StepHeading title={translator.__('choose_your_company')}>
        {fillSigns('companies_use_that_address', { count, email: email || translator.__('that_address') })}
      </StepHeading>
      <StepError text={errorText} />
      {isBusy ? (
        <div className={styles.busy}>
          <Spinner size={24} label={translator.__('please_wait')} />
        </div>
      ) : (
        <div className={styles.companies}>
          {companies.map((company) => (
            <CompanyButton key={company.id} company={company} address={company.host} onPick={onPick} />
          ))}
        </div>
      )}
    </div>
  );
}
