import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectBootstrapSettled } from '../../bootstrap/bootstrapSelectors';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { useIsReachable } from '../../foundation/session/useIsReachable';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { DriveChatPicker } from '../chat/DriveChatPicker';
import { loadDriveConfigAsync } from '../config/loadDriveConfig';
import { resumeDriveZipsAsync } from '../zips/driveZipActions';
import { useDriveBinding } from './useDriveBinding';

/** Loads the drive's settings and follows its uploads and zips, even while the drive is not shown. */
export function DriveNativeBridge() {
  const dispatch = useDispatch<AppDispatch>();
  const isSettled = useSelector(selectBootstrapSettled);
  const token = useSelector(({ auth }: RootState) => auth.sessionId);
  const userId = useSelector(({ auth }: RootState) => auth.currentUserId);
  const account = useSelector(({ drive }: RootState) => drive.account);
  const hasZips = useSelector(
    ({ drive }: RootState) =>
      isDesktopBuild && drive.gate === 'ready' && drive.config?.capabilities.zip_download === true,
  );

  const isReachable = useIsReachable();

  // biome-ignore lint/correctness/useExhaustiveDependencies: isReachable repeats a request that failed during an outage
  useEffect(() => {
    if (isSettled && token && userId) void dispatch(loadDriveConfigAsync());
  }, [dispatch, isSettled, token, userId, isReachable]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each account has its own zips
  useEffect(() => {
    if (hasZips) void dispatch(resumeDriveZipsAsync());
  }, [dispatch, hasZips, account]);
  useDriveBinding();

  return <DriveChatPicker />;
}
