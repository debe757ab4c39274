/*
 * Draws the help menu of the title bar, which opens the report dialog for a chosen kind or leads
 * to the support site. Two states control the dialog: `requestedKind` decides whether it is
 * mounted, and `isOpen` whether it is open. Choosing a kind sets both, while closing only resets
 * `isOpen`.
 */
import { Menu } from '@mantine/core';
import { Bug, CircleHelp, ExternalLink, LifeBuoy, Lightbulb } from 'lucide-react';
import { useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { LazyMenu } from '../../foundation/controls/LazyMenu';
import { translator } from '../../foundation/text/translator';
import type { ReportKind } from '../../reportIssue/reportTables';
import { lazyView } from '../lazyView';
import { openSupportSite } from './openSupportSite';
import styles from './TitleBar.module.css';

/**
 * The dynamic import keeps the dialog's code out of the static imports of the title bar.
 */
const ReportIssue = lazyView(async () => (await import('../../reportIssue/ReportIssue')).ReportIssue);

/**
 * `as const` keeps the literal kinds, so that they fit `setRequestedKind`, and `satisfies` rejects
 * a kind that `ReportKind` does not contain. The labels are translation keys.
 */
const kinds = [
  { kind: 'problem', icon: Bug, label: 'help_menu_report_problem' },
  { kind: 'question', icon: CircleHelp, label: 'help_menu_ask_question' },
  { kind: 'idea', icon: Lightbulb, label: 'help_menu_suggest_idea' },
] as const satisfies ReadonlyArray<{ kind: ReportKind; [field: string]: unknown }>;

export function HelpMenu({ isSignedIn }: { isSignedIn: boolean }) {
  const [isOpen, setIsOpen] = useState(false);
  /**
   * Null until the user opens the report dialog. Afterwards, the dialog stays mounted, so that it keeps the user's
   * text.
   */
  const [requestedKind, setRequestedKind] = useState<ReportKind | null>(null);
  const title = translator.__('help_support_title');
  // Shared by the menu item and the dialog. Coming from the dialog, it closes that first; coming
  // from the menu, the dialog is normally closed already.
  const openWebSupport = () => {
    setIsOpen(false);
    openSupportSite(isSignedIn);
  };
  return (
    <>
      {/* The menu closes without an animation. Otherwise, it would be visible in the screenshot for the problem report. */}
      <LazyMenu
        position="bottom-end"
        width={240}
        transitionProps={{ duration: 90, exitDuration: 0 }}
        button={
          <button type="button" className={styles.toggle} title={title} aria-label={title}>
            <Icon icon={LifeBuoy} size={15} />
            {translator.__('help')}
          </button>
        }
      >
        <Menu.Dropdown>
          {kinds.map(({ kind, icon, label }) => (
            <Menu.Item
              key={kind}
              leftSection={<Icon icon={icon} size={16} />}
              onClick={() => {
                // React applies both updates in one render, so on first use the dialog mounts
                // already open. On later use, the mounted dialog receives the new kind as a
                // changed prop.
                setRequestedKind(kind);
                setIsOpen(true);
              }}
            >
              {translator.__(label)}
            </Menu.Item>
          ))}
          <Menu.Divider />
          <Menu.Item leftSection={<Icon icon={ExternalLink} size={16} />} onClick={openWebSupport}>
            {translator.__('report_issue_menu_web')}
          </Menu.Item>
        </Menu.Dropdown>
      </LazyMenu>
      {requestedKind && (
        <ReportIssue
          isOpen={isOpen}
          requestedKind={requestedKind}
          onClose={() => setIsOpen(false)}
          onOpenWebSupport={openWebSupport}
        />
      )}
    </>
  );
}
