/*
 * Draws the search for a company by name, with a way out to entering the domain by hand. The
 * parent owns the query and runs the search; this code turns its flags into one visible state.
 * `Results` chooses between spinner, hint, list and empty message, while `FindCompanyByName` works
 * out when the number of results may be reported.
 */
import { TextInput } from '@mantine/core';
import { Search } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { FoundCount } from '../../foundation/searching/FoundCount';
import { translator } from '../../foundation/text/translator';
import type { CompanyMatch } from '../companyMatches';
import { BackLink, CompanyButton, StepError, StepHeading } from './stepParts';
import styles from './steps.module.css';

interface FindCompanyByNameProps {
  query: string;
  results: CompanyMatch[];
  /** True when the text is too short for a search. */
  isIdle: boolean;
  isSearching: boolean;
  /**
   * Counts only together with an empty `results`: the message for no matches is reached after the
   * list and the search spinner have been ruled out.
   */
  isEmpty: boolean;
  isBusy: boolean;
  errorText?: string;
  onQueryChange: (text: string) => void;
  onPick: (company: CompanyMatch) => void;
  onEnterDomain: () => void;
  onBack: () => void;
}

/**
 * The order of the checks decides what is shown when several flags are set. Being busy comes first
 * and hides the list, so no other company can be picked while one is being opened.
 */
function Results({ results, isIdle, isSearching, isEmpty, isBusy, onPick }: FindCompanyByNameProps) {
  if (isBusy) {
    return (
      <div className={styles.busy}>
        <Spinner size={24} label={translator.__('please_wait')} />
      </div>
    );
  }
  // Comes before the list, so results left from a longer query are not shown once the text is too
  // short.
  if (isIdle) return <p className={styles.hint}>{translator.__('type_at_least_three_characters')}</p>;
  // Checked before `isSearching`, so that results already there stay visible during the next
  // search instead of flickering to a spinner.
  if (results.length > 0) {
    return (
      <div className={styles.companies}>
        {results.map((company) => (
          <CompanyButton key={company.id} company={company} detail={company.meta} onPick={onPick} />
        ))}
      </div>
    );
  }
  if (isSearching) {
    return (
      <div className={styles.busy} role="status">
        <Spinner size={18} />
        {translator.__('searching_word')}
      </div>
    );
  }
  // Nothing is shown when no search is running and none has been reported as empty, for example
  // between typing and the start of the search.
  return isEmpty ? <p className={styles.hint}>{translator.__('no_companies_match_that_name')}</p> : null;
}

export function FindCompanyByName(props: FindCompanyByNameProps) {
  const { query, results, isBusy, errorText, onQueryChange, onEnterDomain, onBack } = props;
  // With 3 results and no search running, `FoundCount` gets 3; with `isEmpty`, it gets 0. During a
  // search it gets null, even if earlier results are still listed, so an outdated number is not
  // passed on.
  const isSearchDone = !props.isSearching && (props.isEmpty || results.length > 0);
  return (
    <div>
      <div className={styles.form}>
        <BackLink disabled={isBusy} onClick={onBack} />
        <StepHeading title={translator.__('find_your_company')}>
          {translator.__('find_your_company_subtitle')}
        </StepHeading>
        <TextInput
          size="md"
          autoComplete="off"
          autoFocus
          disabled={isBusy}
          leftSection={<Icon icon={Search} size={17} />}
          aria-label={translator.__('company_name_placeholder')}
          placeholder={translator.__('company_name_placeholder')}
          value={query}
          onChange={(event) => onQueryChange(event.currentTarget.value)}
        />
        <StepError text={errorText} />
        <FoundCount search={props.isIdle ? '' : query.trim()} count={isSearchDone ? results.length : null} />
        <Results {...props} />
      </div>
      <section className={styles.aside}>
        <strong>{translator.__('still_cant_find_it')}</strong>
        <p>{translator.__('still_cant_find_it_body')}</p>
        <button type="button" className={controls.link} disabled={isBusy} onClick={onEnterDomain}>
          {translator.__('enter_a_company_domain')}
        </button>
      </section>
    </div>
  );
}
