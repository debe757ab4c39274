import '@mantine/core/styles.layer.css';
import '@mantine/notifications/styles.layer.css';
import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import { platform } from '../foundation/platform/platform';
import type { RootState } from '../foundation/store/store';
import { applyAppearance, followSystemScheme } from '../foundation/theme/applyStoredAppearance';
import { popupTheme } from '../foundation/theme/popupTheme';
import { ToolkitProvider } from '../foundation/theme/ToolkitProvider';
import { App } from './App';
import { useAppKeys } from './commands/useAppKeys';

function useAppearance(): void {
  const appearance = useSelector((state: RootState) => state.modals.settingsPreferenceModal.appearance);
  useEffect(() => {
    const apply = () => {
      applyAppearance(appearance);
      popupTheme();
    };
    apply();
    // The host must use the same colour scheme as the page for its own windows and menus.
    const isFixed = appearance === 'dark' || appearance === 'light';
    platform.ipc
      .invoke(isFixed ? 'dark-mode:toggle' : 'dark-mode:system', ...(isFixed ? [appearance] : []))
      .catch(() => {});
    return isFixed ? undefined : followSystemScheme(apply);
  }, [appearance]);
}

export function AppContainer() {
  useAppearance();
  useAppKeys();
  // Renders everything again when the user changes the language, because texts are looked up during rendering.
  useSelector((state: RootState) => state.common.appLanguage);
  return (
    <ToolkitProvider>
      <App />
    </ToolkitProvider>
  );
}
