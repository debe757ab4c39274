/*
 * Leads the user from finding the company to signing in. The discovery store holds the current
 * step, the input and the results. The container picks the view for that step, and each view reads
 * the store and dispatches the next step or a request. At the start, the company of the last
 * sign-in is loaded first, and its progress is shown instead of a step until it is done or a
 * company is known. The hooks in the container itself keep running while the steps change.
 */
import { useEffect, useRef, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { cancelSignIn, login } from '../auth/actions/signIn';
import { setCredentials } from '../auth/authCreators';
import { selectAuthInProgress, selectLoginError, selectSessionExpired } from '../auth/authSelectors';
import { authSliceActions } from '../auth/authSlice';
import { LoginBrandPanel } from '../auth/login/LoginBrandPanel';
import { hasLostFocus } from '../foundation/controls/hasLostFocus';
import { useInterval } from '../foundation/controls/useInterval';
import { getAppName } from '../foundation/identity/appIdentity';
import { hostFromUrl } from '../foundation/identity/discovery';
import { platform } from '../foundation/platform/platform';
import { useTypingPause } from '../foundation/searching/useTypingPause';
import { isStaySignedIn, setStaySignedIn } from '../foundation/session/staySignedIn';
import type { AppDispatch } from '../foundation/store/store';
import { openInBrowser } from '../foundation/utils/openInBrowser';
import { setServerStatus } from '../navigation/connectionThunks';
import type { CompanyMatch, Tenant } from './companyMatches';
import { checkCompanyDomain, forgetCompany, pickCompanyByDomain, storedDomain, storedUserName } from './companyThunks';
import { discoveryErrorText } from './discoveryErrorText';
import * as select from './discoverySelectors';
import { discoveryActions as actions, type DiscoveryStep, SHORTEST_SEARCH } from './discoverySlice';
import {
  lookupByEmail,
  pinCompany,
  resolveCompanyDomain,
  resumeOnceReachable,
  resumeSearch,
  searchCompanies,
} from './discoveryThunks';
import { CompanyDomainEntry } from './steps/CompanyDomainEntry';
import { CompanyPicker } from './steps/CompanyPicker';
import { FindCompanyByName } from './steps/FindCompanyByName';
import { FinishingSignIn } from './steps/FinishingSignIn';
import { NoCompanyFound } from './steps/NoCompanyFound';
import { ResumingCompany } from './steps/ResumingCompany';
import { SignInPad } from './steps/SignInPad';
import { WorkEmailForm } from './steps/WorkEmailForm';
import { useSsoAttempt } from './useSsoAttempt';

/**
 * Counted from the last change to the text, so a name typed quickly causes one search.
 */
const SEARCH_DELAY_MS = 350;
const RESUME_AGAIN_MS = 5000;

/** Loads the company of the last sign-in. Returns true while it is being loaded. */
function useResume(domain: string): boolean {
  const dispatch = useDispatch<AppDispatch>();
  // Without a stored domain there is nothing to load, so this is done from the first render and
  // the progress view never appears.
  const [isDone, setIsDone] = useState(domain === '');
  useEffect(() => {
    // Prevents an answer that arrives after unmounting, or after the domain has changed, from
    // setting the state.
    let isShown = true;
    if (domain) void dispatch(resolveCompanyDomain(domain)).then(() => isShown && setIsDone(true));
    return () => {
      isShown = false;
    };
  }, [domain, dispatch]);
  // Repeats only after the first attempt has ended, so the two don't overlap.
  const isCutOff = useSelector(select.selectIsCompanyUnreachable) && isDone && domain !== '';
  useInterval(isCutOff, RESUME_AGAIN_MS, () => {
    // The stored domain is deleted when the user clicks "Not your company?". This company must then not come back.
    if (storedDomain() === domain) void dispatch(resumeOnceReachable(domain));
  });
  return !isDone;
}

/** Shows the company's name in the window's title, and checks whether its server can be reached. */
function useTenantEffects(tenant: Tenant | null): void {
  const dispatch = useDispatch<AppDispatch>();
  // The effects depend on these two strings and not on the tenant object, so a new object with the
  // same values doesn't run them again.
  const name = tenant?.name;
  const host = tenant?.host;
  // Without a company, the title returns to the app's name.
  useEffect(() => platform.ipc.send('setWindowTitle', name ?? getAppName()), [name]);
  useEffect(() => {
    if (!host) return;
    dispatch(setCredentials({ domain: host }));
    dispatch(setServerStatus(host));
  }, [host, dispatch]);
}

/**
 * Focuses the first control of a step if the focused button has disappeared with the previous step, or has lost the
 * focus because it was disabled during a request.
 */
function useStepFocus(shown: string) {
  const box = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each step
  useEffect(() => {
    // A control that still has the focus keeps it, so a change of step doesn't interrupt the
    // user's typing.
    if (!hasLostFocus()) return;
    // Skips disabled controls and those that lead back, so that pressing Enter doesn't undo the
    // step just taken.
    box.current?.querySelector<HTMLElement>(':is(input, button):not(:disabled, [data-way-back])')?.focus();
  }, [shown]);
  return box;
}

function useDelayedSearch() {
  const dispatch = useDispatch<AppDispatch>();
  const atPause = useTypingPause(SEARCH_DELAY_MS);
  // Repeats the search for a name left in the store from an earlier visit to this step. `void` is
  // needed because React would take a returned value for a cleanup function.
  useEffect(() => void dispatch(resumeSearch()), [dispatch]);
  const search = (text: string) => {
    // Stored at once, so the field follows the typing while the request waits for the pause.
    dispatch(actions.setSearchQuery(text));
    const isLongEnough = text.trim().length >= SHORTEST_SEARCH;
    // A text that is too short passes no search, just as `cancel` does. Spaces at the ends don't
    // count towards the length.
    atPause(isLongEnough ? () => dispatch(searchCompanies(text)) : undefined);
  };
  return { search, cancel: () => atPause() };
}

function EmailStep() {
  const dispatch = useDispatch<AppDispatch>();
  const email = useSelector(select.selectDiscoveryEmail);
  // Looking up the email and loading the company found are separate requests. The form shows that
  // it is loading during either.
  const isBusy = useSelector(select.selectResolveStatus) === 'pending';
  const isLooking = useSelector(select.selectLookupStatus) === 'pending';
  // The origin is stored with the step, so that the way back from the domain step leads here.
  const go = (step: DiscoveryStep) => () => dispatch(actions.setStep({ step, from: 'discover' }));
  return (
    <WorkEmailForm
      email={email}
      isLoading={isLooking || isBusy}
      errorText={discoveryErrorText(useSelector(select.selectDiscoveryError))}
      onEmailChange={(text) => dispatch(actions.setEmail(text))}
      onSubmit={() => dispatch(lookupByEmail(email))}
      onSearchByName={go('search')}
      onEnterDomain={go('domain')}
    />
  );
}

function PickerStep() {
  const dispatch = useDispatch<AppDispatch>();
  return (
    <CompanyPicker
      companies={useSelector(select.selectMatches)}
      email={useSelector(select.selectDiscoveryEmail)}
      isBusy={useSelector(select.selectResolveStatus) === 'pending'}
      errorText={discoveryErrorText(useSelector(select.selectDiscoveryError))}
      onPick={(company) => dispatch(pinCompany(company, 'picker'))}
      onBack={() => dispatch(actions.setStep({ step: 'discover' }))}
    />
  );
}

function SearchStep() {
  const dispatch = useDispatch<AppDispatch>();
  const { search, cancel } = useDelayedSearch();
  const status = useSelector(select.selectSearchStatus);
  const results = useSelector(select.selectSearchResults);
  // Cancels the waiting search first. Otherwise, a name typed less than 350 ms before leaving
  // would still be searched for after the step has changed.
  const leave = (run: () => unknown) => {
    cancel();
    run();
  };
  // "Empty" requires a finished search, so the user isn't told that nothing was found while the
  // request is still running.
  return (
    <FindCompanyByName
      query={useSelector(select.selectSearchQuery)}
      results={results}
      isIdle={useSelector(select.selectSearchTooShort)}
      isSearching={status === 'pending'}
      isEmpty={status === 'done' && results.length === 0}
      isBusy={useSelector(select.selectResolveStatus) === 'pending'}
      errorText={discoveryErrorText(useSelector(select.selectDiscoveryError))}
      onQueryChange={search}
      onPick={(company: CompanyMatch) => leave(() => dispatch(pinCompany(company, 'search')))}
      onEnterDomain={() => leave(() => dispatch(actions.setStep({ step: 'domain', from: 'search' })))}
      onBack={() => leave(() => dispatch(actions.setStep({ step: 'discover' })))}
    />
  );
}

function DomainStep() {
  const dispatch = useDispatch<AppDispatch>();
  const domain = useSelector(select.selectDomainInput);
  const check = useSelector(select.selectDomainCheck);
  const cameFrom = useSelector(select.selectCameFrom);
  // Passed on only once the domain has been confirmed. Until then, `check` itself tells the view
  // how the check went.
  const errorText = discoveryErrorText(useSelector(select.selectDiscoveryError));
  // The same button has two tasks: the first click checks the domain, and once the check is "ok",
  // the next one picks the company.
  const submit = () => {
    if (check === 'ok') {
      void dispatch(pickCompanyByDomain(domain));
      return;
    }
    const host = hostFromUrl(domain.trim());
    // Replaces a pasted URL in the field with its host. The check below gets `host` directly,
    // because `domain` still contains the old text during this call.
    if (host !== domain) dispatch(actions.setDomainInput(host));
    void dispatch(checkCompanyDomain(host));
  };
  return (
    <CompanyDomainEntry
      domain={domain}
      check={check}
      companyName={useSelector(select.selectDomainCheckName)}
      isBusy={useSelector(select.selectResolveStatus) === 'pending'}
      errorText={check === 'ok' ? errorText : undefined}
      onDomainChange={(text) => dispatch(actions.setDomainInput(text))}
      onSubmit={submit}
      onBack={() => dispatch(actions.setStep({ step: cameFrom === 'search' ? 'search' : 'discover' }))}
    />
  );
}

interface SignInStepProps {
  tenant: Tenant;
  /**
   * Taken from the hook's own type, so both stay the same when the parameters of `start` change.
   */
  onProvider: ReturnType<typeof useSsoAttempt>['start'];
}

function SignInStep({ tenant, onProvider }: SignInStepProps) {
  const dispatch = useDispatch<AppDispatch>();
  // An email entered during this search takes precedence over the user name of the last sign-in.
  const email = useSelector(select.selectDiscoveryEmail);
  // Passed as a function, so the saved choice is read only for the first render.
  const [staysSignedIn, setStays] = useState(isStaySignedIn);
  const leaveCompany = () => {
    // Ends a running sign-in before its company is forgotten. The error and the notice about an
    // expired session are cleared too, or they would appear on the next company's form.
    cancelSignIn();
    dispatch(authSliceActions.setLoginError(null));
    dispatch(authSliceActions.clearSessionExpired());
    dispatch(forgetCompany());
  };
  return (
    <SignInPad
      tenant={tenant}
      providers={useSelector(select.selectAppProviders)}
      webOnlyCount={useSelector(select.selectWebOnlyProviders).length}
      webOnlyLabel={useSelector(select.selectWebOnlyProvidersLabel)}
      initialIdentifier={email || storedUserName()}
      isSubmitting={useSelector(selectAuthInProgress)}
      errorText={useSelector(selectLoginError)}
      isSessionExpired={useSelector(selectSessionExpired)}
      staysSignedIn={staysSignedIn}
      onProvider={onProvider}
      onCredentials={(identifier, password) => dispatch(login(tenant.host, identifier, password))}
      onStaySignedInChange={(stays) => {
        // The state updates the checkbox, and the call after it saves the choice outside this
        // component.
        setStays(stays);
        setStaySignedIn(stays);
      }}
      onForgotPassword={() => openInBrowser(`https://${tenant.host}/users/password/new`)}
      onNotYourCompany={leaveCompany}
    />
  );
}

/** Shows the current step of finding the company and signing in. */
export function DiscoveryContainer() {
  const dispatch = useDispatch<AppDispatch>();
  // Read once and then kept, even after `forgetCompany` has deleted the stored domain. `useResume`
  // relies on this: it compares the two to notice the deletion.
  const [rememberedDomain] = useState(storedDomain);
  const step = useSelector(select.selectDiscoveryStep);
  const tenant = useSelector(select.selectTenant);
  // The hook must stay on the left of `&&`. On the right it would be skipped as soon as there is a
  // tenant, and React requires the same hooks in each render.
  const isResuming = useResume(rememberedDomain) && !tenant;
  // Kept here and not in `SignInStep`, because that step is unmounted when the "ssowait" step
  // replaces it, and the attempt must still be there to be cancelled.
  const attempt = useSsoAttempt(tenant);
  const isWaiting = useSelector(select.selectIsWaiting);
  // Any change to this string counts as a new step for the focus, for example from "signin
  // acme.example true" to "signin acme.example false" when a request ends and its button is
  // enabled again.
  const box = useStepFocus(isResuming ? 'resuming' : `${step} ${tenant?.host} ${isWaiting}`);
  useTenantEffects(tenant);

  const stepView = () => {
    // Comes before the steps, because the store already has a step while the company is still
    // loading.
    if (isResuming) return <ResumingCompany domain={rememberedDomain} />;
    if (step === 'picker') return <PickerStep />;
    if (step === 'search') return <SearchStep />;
    if (step === 'domain') return <DomainStep />;
    if (step === 'notfound') {
      return (
        <NoCompanyFound
          onSearchByName={() => dispatch(actions.setStep({ step: 'search', from: 'discover' }))}
          onTryAnotherEmail={() => dispatch(actions.reset())}
        />
      );
    }
    if (step === 'ssowait') {
      return <FinishingSignIn host={tenant?.host ?? ''} inApp={attempt.inApp} onCancel={attempt.cancel} />;
    }
    // Signing in needs a tenant. Without one, and for any step not handled above, the user gets
    // the email form.
    return step === 'signin' && tenant ? <SignInStep tenant={tenant} onProvider={attempt.start} /> : <EmailStep />;
  };
  return <LoginBrandPanel ref={box}>{stepView()}</LoginBrandPanel>;
}
