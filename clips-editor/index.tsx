import '@mantine/core/styles.layer.css';
import { createRoot } from 'react-dom/client';
import { loadTranslations } from '../renderer/foundation/text/loadTranslations';
import { translator } from '../renderer/foundation/text/translator';
import { applyStoredAppearance } from '../renderer/foundation/theme/applyStoredAppearance';
import { ToolkitProvider } from '../renderer/foundation/theme/ToolkitProvider';
import { ClipsEditor } from './ClipsEditor';

// Before the first picture, so that a dark window never flashes white.
applyStoredAppearance();
const language = localStorage.getItem('appLanguage');
translator.changeLanguage(language ?? undefined);
const root = document.getElementById('editor');
if (root) {
  loadTranslations(language).then(() =>
    createRoot(root).render(
      <ToolkitProvider>
        <ClipsEditor />
      </ToolkitProvider>,
    ),
  );
}
