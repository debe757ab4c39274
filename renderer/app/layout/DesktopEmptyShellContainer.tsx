/*
 * Reads the admin flag and the company name from the store and pairs them with a callback that
 * dispatches the marketplace action. A missing user counts as no administrator; a missing company
 * leaves the name `undefined`.
 */
import { useDispatch, useSelector } from 'react-redux';
import { selectBootstrapBusiness, selectBootstrapUser } from '../../bootstrap/bootstrapSelectors';
import { openAppsMarketplace } from '../../bootstrap/openAppsMarketplace';
import type { AppDispatch } from '../../foundation/store/store';
import { DesktopEmptyShell } from './DesktopEmptyShell';

export function DesktopEmptyShellContainer() {
  const dispatch = useDispatch<AppDispatch>();
  return (
    <DesktopEmptyShell
      admin={useSelector(selectBootstrapUser)?.admin === true}
      businessName={useSelector(selectBootstrapBusiness)?.name}
      onOpenMarketplace={() => dispatch(openAppsMarketplace())}
    />
  );
}
