import '@mantine/core/styles.layer.css';
import '@mantine/notifications/styles.layer.css';
import { Notifications } from '@mantine/notifications';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { store } from '../../foundation/store/store';
import { applyAppearance } from '../../foundation/theme/applyStoredAppearance';
import { ToolkitProvider } from '../../foundation/theme/ToolkitProvider';
import { ControlPage } from './ControlPage';
import styles from './ControlPage.module.css';

/**
 * A page with the shared controls in both appearances, for visual checks. It is built as `controls.html`, but the app
 * has no link to it.
 */
const appearance = new URLSearchParams(location.search).get('appearance');

function BothAppearances() {
  return (
    <div className={styles.both}>
      <iframe title="Light" src="?appearance=light" />
      <iframe title="Dark" src="?appearance=dark" />
    </div>
  );
}

const root = document.getElementById('controls');
if (root && !appearance) createRoot(root).render(<BothAppearances />);
else if (root) {
  applyAppearance(appearance === 'dark' ? 'dark' : 'light');
  createRoot(root).render(
    <Provider store={store}>
      <ToolkitProvider>
        <Notifications />
        <ControlPage />
      </ToolkitProvider>
    </Provider>,
  );
}
