import { collapseSpaces } from '../../../../common/collapseSpaces';
import { selectBootstrapBusiness } from '../../../bootstrap/bootstrapSelectors';
import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import type { AppThunk } from '../../../foundation/store/store';

const ownTerms = ['VuzirOdez', 'AI Notepad'];

/**
 * Sends the names of the company, the user and the app to the host, so that speech recognition spells them correctly.
 */
export const pushVocabulary = (): AppThunk => (_dispatch, getState) => {
  try {
    const { currentUserName } = getState().auth;
    const given = [selectBootstrapBusiness(getState())?.name, currentUserName, ...ownTerms];
    const terms = [...new Set(given.map((term) => collapseSpaces(term ?? '')))].filter(Boolean);
    platform.ipc.send('zozuri:setVocabulary', { terms });
    log.info(`[zozuri/vocabulary] pushed ${terms.length} terms`);
  } catch (failure) {
    log.warn('[zozuri/vocabulary] push failed', failure);
  }
};
