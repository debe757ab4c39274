/*
 * Applies the company's cached configuration to the theme, language, login item, sounds, favicon
 * and saved `Conf`. `getDomainConfigAsync` runs one pass at once and starts a timer for the later
 * ones. A pass reads the record from the API cache, and `applyRecord` merges it into the current
 * `conf` and returns the result. During a sign-in, that result then decides which page opens.
 * Language and login item finish on their own, so the pass does not wait for them.
 */
import { Conf } from '../../foundation/config/Conf';
import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import type { AppThunk } from '../../foundation/store/store';
import { loadTranslations } from '../../foundation/text/loadTranslations';
import { translator } from '../../foundation/text/translator';
import { changeTheme } from '../../foundation/theme/changeTheme';
import { createBrandingObj } from '../../foundation/theme/createBrandingObj';
import { defaultTheme } from '../../foundation/theme/defaultTheme';
import { setLocalPref } from '../../preferences/localPref';
import { setNotificationSoundSettings } from '../../preferences/preferenceActions';
import { commonActions } from '../../server/connectivity/commonActions';
import { handleCommonErr } from '../../server/handleCommonErr';
import { readApiCache } from '../../server/transport/apiCache';
import { navigateAfterLogin } from '../actions/navigateAfterLogin';
import { configSuccess } from '../authCreators';
import { type TenantConfigRecord, tenantConfigFields } from './tenantConfigFields';

/**
 * 1,800,000 ms is 30 minutes.
 */
const REPEAT_MS = 1_800_000;

type Configuration = NonNullable<TenantConfigRecord['configuration']>;

/**
 * Shared by all calls in this window, so that at most one timer is started.
 */
let isRepeating = false;

function applyBranding({ branding, branding_content_design_hash: design }: Configuration): void {
  // Copies the branding without its logo, so the cached record stays unchanged. Without branding,
  // the text 'null' is stored.
  const kept = branding ? { ...branding, company_logo: null } : null;
  localStorage.setItem('brandingData', JSON.stringify(kept));
  // If there is no hash, the one stored earlier remains.
  if (design) localStorage.setItem('brandingContentDesignHash', JSON.stringify(design));
  const colours = kept?.appearance?.branding_ui_hash;
  if (colours) changeTheme(createBrandingObj(colours), kept, design);
  else changeTheme(defaultTheme, defaultTheme, design);
}

/**
 * Starts the app when the user logs in to the computer, if the company requires that. Otherwise keeps the user's
 * choice.
 */
async function applyStartAtLogin(mayChoose: unknown): Promise<void> {
  // Only an explicit false forces the setting. When the field is missing, neither branch runs and
  // the login item stays as it is.
  if (mayChoose === false) {
    platform.ipc.send('set-login-item-setting', { openAtLogin: true });
    setLocalPref({ isOpenAtLogin: true });
  } else if (mayChoose) {
    // Reads the current setting and sends the same value back, so the user's choice is kept.
    const openAtLogin = await platform.ipc.invoke('get-login-item-setting', 'openAtLogin');
    platform.ipc.send('set-login-item-setting', { openAtLogin });
  }
}

const applyLanguage =
  (lang: unknown): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (typeof lang !== 'string' || !lang) return;
    // The texts must be loaded before the language is announced below. A language that is already
    // loaded is not loaded again.
    if (!translator.hasLanguage(lang)) await loadTranslations(lang);
    dispatch(commonActions.changeAppLanguge({ lang }));
  };

function applyFavicon(address: string | undefined): void {
  // The desktop app skips this, and a page without a `favicon` element is left alone.
  const link = isDesktopBuild ? null : document.getElementById('favicon');
  if (link && address) (link as HTMLLinkElement).href = address;
}

/**
 * Catches failures of the steps that nobody awaits. The `try` in `runPass` cannot see them,
 * because it has finished by then.
 */
const logLate = (failure: Error) => log.error(`[AuthActions] getDomainConfigAsync : ${failure?.message}`);

const applyRecord =
  (record: TenantConfigRecord, conf: Partial<Conf>): AppThunk<Partial<Conf>> =>
  (dispatch) => {
    const configuration = record.configuration ?? {};
    const { domain } = configuration;
    if (isDesktopBuild) {
      applyBranding(configuration);
      applyStartAtLogin(domain?.auto_launch_desktop).catch(logLate);
    }
    dispatch(applyLanguage(domain?.user_locale)).catch(logLate);
    // Fields from the record win over the current ones, and fields that the record does not
    // provide are kept.
    const next = { ...conf, ...tenantConfigFields(record, conf) };
    new Conf({}, next).Save();
    // Comes after the save, so the store is updated only once the new values have been saved
    // without an error.
    dispatch(configSuccess(next));
    if (domain?.notify_sounds) dispatch(setNotificationSoundSettings(domain.notify_sounds));
    applyFavicon(next.Favicon);
    const { AllowPrivateChats, AdhocChatCreator, AdhocChatDelete } = next;
    log.debug('[auth/domainConfig]', { AllowPrivateChats, AdhocChatCreator, AdhocChatDelete });
    log.info(`[AuthActions] getDomainConfigAsync community ${next.CommunityId}`);
    // Returned so that `navigateAfterLogin` decides with the new values, for example
    // `MustChangePassword`.
    return next;
  };

const runPass =
  (afterSignIn: boolean): AppThunk =>
  (dispatch, getState) => {
    // The fallback: if there is no cached record or applying it fails, the sign-in continues with
    // this copy of the store's `conf`.
    let conf: Partial<Conf> = { ...getState().auth.conf };
    try {
      // Only reads the cache and requests nothing from the server, so a pass can be no newer than
      // the last cached record.
      const record = readApiCache('domainconfig') as TenantConfigRecord | null;
      if (record?.configuration) conf = dispatch(applyRecord(record, conf));
    } catch (failure) {
      dispatch(handleCommonErr(failure, '[auth action getDomainConfigAsync]'));
    }
    // Continues the sign-in even if the configuration could not be applied. Otherwise, the user would be stuck on the
    // sign-in page.
    if (afterSignIn) dispatch(navigateAfterLogin(conf));
  };

/**
 * Applies the company's cached configuration, now and every half hour. `afterSignIn` also continues the sign-in, for
 * example by opening the home page.
 */
export const getDomainConfigAsync =
  (afterSignIn: boolean): AppThunk =>
  (dispatch) => {
    dispatch(runPass(afterSignIn));
    // A later call, such as the one after a two-factor check, still runs its own pass above but
    // adds no second timer.
    if (isRepeating) return;
    isRepeating = true;
    setInterval(() => {
      log.info('inside interval in getDomainConfigAsync');
      // Passes false, so that a repeat does not move the user away from the current page.
      dispatch(runPass(false));
    }, REPEAT_MS);
  };
