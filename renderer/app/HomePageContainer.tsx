import { withErrorHandler } from '../foundation/controls/withErrorHandler';
import { HomePage } from './layout/HomePage';

/** The element of the home route. */
export const HomePageContainer = withErrorHandler(HomePage);
