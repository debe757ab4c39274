import { MantineProvider } from '@mantine/core';
import { type ReactNode, useSyncExternalStore } from 'react';
import { DARK_CLASS } from './popupTheme';
import { toolkitTheme, toolkitVariables } from './toolkitTheme';

function watchBodyClass(onChange: () => void): () => void {
  const observer = new MutationObserver(onChange);
  observer.observe(document.body, { attributes: true, attributeFilter: ['class'] });
  return () => observer.disconnect();
}

const isDark = () => document.body.classList.contains(DARK_CLASS);

/** Gives the component library Mantine the look of the page, which is dark when the body has the dark class. */
export function ToolkitProvider({ children }: { children: ReactNode }) {
  const dark = useSyncExternalStore(watchBodyClass, isDark);
  return (
    <MantineProvider
      theme={toolkitTheme}
      cssVariablesResolver={toolkitVariables}
      cssVariablesSelector="body"
      forceColorScheme={dark ? 'dark' : 'light'}
      getRootElement={() => document.body}
    >
      {children}
    </MantineProvider>
  );
}
