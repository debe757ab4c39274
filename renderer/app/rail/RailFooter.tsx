/*
 * Draws the buttons at the bottom of the rail: help, a QA tool and the preferences. Each button
 * receives a function that creates a thunk, and `FooterButton` dispatches the result on click.
 * Only the preferences button appears in all builds; the other two depend on the kind of build.
 */
import { CircleHelp, Gauge, type LucideIcon, Settings } from 'lucide-react';
import { useDispatch } from 'react-redux';
import { Icon } from '../../foundation/controls/Icon';
import { HELP_SITE, isDesktopBuild } from '../../foundation/identity/appIdentity';
import type { AppDispatch, AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { isQaBuild } from '../../foundation/utils/buildSwitches';
import { openInBrowser } from '../../foundation/utils/openInBrowser';
import { toggleQaSimulatorModal } from '../../modals/qaSimulatorModal';
import { initPreferenceModal } from '../../preferences/preferenceActions';
import styles from './AppRail.module.css';

interface FooterButtonProps {
  icon: LucideIcon;
  /** A translation key. */
  label: string;
  testId: string;
  /**
   * Called anew for each click, so nothing is created or run while the button is only being drawn.
   */
  open: () => AppThunk;
}

function FooterButton({ icon, label, testId, open }: FooterButtonProps) {
  const dispatch = useDispatch<AppDispatch>();
  return (
    <button type="button" className={styles.button} data-testid={testId} onClick={() => dispatch(open())}>
      <Icon icon={icon} size={20} />
      <span className={styles.label}>{translator.__(label)}</span>
    </button>
  );
}

/**
 * Needs neither `dispatch` nor the state, but has the form of a thunk so that `FooterButton` can
 * treat it like the others. `void` discards the result, so the click does not wait for the
 * browser.
 */
const openDesktopGuide = (): AppThunk => () => void openInBrowser(HELP_SITE);

export const RailFooter = () => (
  <>
    {!isDesktopBuild && <FooterButton icon={CircleHelp} label="help" testId="nav-help" open={openDesktopGuide} />}
    {isQaBuild() && (
      <FooterButton
        icon={Gauge}
        label="qa_simulator"
        testId="nav-load-tester"
        open={() => toggleQaSimulatorModal(true)}
      />
    )}
    <FooterButton
      icon={Settings}
      label="preferences_word"
      testId="nav-preferences"
      open={() => initPreferenceModal()}
    />
  </>
);
