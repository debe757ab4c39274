import { useEffect, useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
import { cancelSignIn, loginSso, startSso } from '../auth/actions/signIn';
import { authSliceActions } from '../auth/authSlice';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';
import type { AppDispatch } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import type { SsoProviderPayload } from '../server/apiSchemas/signIn';
import type { Tenant } from './companyMatches';
import { discoveryActions as actions } from './discoverySlice';
import { runsEmbedded } from './ssoProviders';

interface Attempt {
  providerId: SsoProviderPayload['id'];
  /**
   * A random value from the company's server, which the provider sends back. A response with another value belongs to
   * an earlier attempt and is ignored.
   */
  state: string | null;
}

interface Callback {
  code?: string;
  state?: string;
}

interface Failure {
  reason?: string;
  description?: string;
}

/** A sign-in with an external provider. The host opens the provider's page and sends back the result. */
export function useSsoAttempt(tenant: Tenant | null) {
  const dispatch = useDispatch<AppDispatch>();
  const attempt = useRef<Attempt | null>(null);
  const [inApp, setInApp] = useState(false);

  const backToPad = (error: string | null) => {
    attempt.current = null;
    if (error !== null) dispatch(authSliceActions.setLoginError(error));
    dispatch(actions.setStep({ step: 'signin' }));
  };

  const start = async (provider: SsoProviderPayload) => {
    if (!tenant) return;
    const own: Attempt = { providerId: provider.id, state: null };
    const embedded = runsEmbedded(provider);
    attempt.current = own;
    setInApp(embedded);
    dispatch(authSliceActions.setLoginError(null));
    dispatch(actions.setStep({ step: 'ssowait' }));
    try {
      const { authorizationUrl: url, state } = await dispatch(
        startSso(tenant.businessId, provider.id, embedded, tenant.branding),
      );
      // The user has cancelled the sign-in during the request, so the provider's page must not open.
      if (attempt.current !== own) return;
      own.state = state;
      platform.ipc.send('openSso', { url, embedded, state });
    } catch (failure) {
      if (attempt.current !== own) return;
      const { message, error } = Object(failure) as { message?: string; error?: string };
      log.error('[DiscoveryContainer/startSso]', message ?? error ?? failure);
      backToPad(translator.__('sso_start_failed'));
    }
  };

  const cancel = () => {
    cancelSignIn();
    platform.ipc.send('cancelSso');
    backToPad(null);
  };

  const finish = ({ code, state }: Callback) => {
    const current = attempt.current;
    if (!tenant?.host || !current || !code || !state || state !== current.state) return;
    current.state = null;
    const { businessId } = tenant;
    // After an error, the sign-in options are shown again, but only if the user hasn't cancelled this sign-in.
    dispatch(loginSso(tenant.host, { businessId, providerId: current.providerId, code, state })).catch(
      () => attempt.current === current && backToPad(null),
    );
  };

  const fail = ({ reason, description }: Failure) => {
    if (attempt.current) backToPad(reason === 'cancelled' ? null : description || translator.__('sso_start_failed'));
  };

  const handlers = useRef({ finish, fail });
  handlers.current = { finish, fail };
  useEffect(() => {
    const endings = [
      platform.ipc.on('ssoSuccess', (response: Callback | null) => handlers.current.finish(response ?? {})),
      platform.ipc.on('ssoFailed', (failure: Failure | null) => handlers.current.fail(failure ?? {})),
    ];
    return () => {
      for (const end of endings) end();
    };
  }, []);

  return { start, cancel, inApp };
}
