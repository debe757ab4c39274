/*
 * Shows the Today section of the preferences, with two checkboxes that save in different ways. The
 * daily opening is a local setting, which is written and then read back into the component's
 * state. The weekly summary is a server setting: the change is sent, and then the week is loaded
 * into the store again. Without access to the home app nothing is rendered, so the week is not
 * requested from here either.
 */
import { Alert, Checkbox } from '@mantine/core';
import { useEffect, useState } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { selectAppAccessible } from '../bootstrap/bootstrapSelectors';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { PreferenceSection } from '../preferences/tabs/PreferenceSection';
import { repeatUntilKnown } from '../server/lostResponses/sendUntilKnown';
import { homeService } from './homeService';
import { loadHomePartAsync } from './loadHomePart';
import { isOpenFirstEachDay, setOpenFirstEachDay } from './rules/todayLocalKeys';

/** The setting for the weekly summary. The checkbox always shows the server's value. */
function WeekSwitch() {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  const week = useSelector(({ home }: RootState) => home.week.data);
  const online = useSelector(({ navigation }: RootState) => navigation.isOnline);
  const [isSaving, setSaving] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  // Runs at mount and again when the connection returns, so a setting that could not be loaded
  // offline is loaded then.
  useEffect(() => {
    if (online) void dispatch(loadHomePartAsync('week'));
  }, [dispatch, online]);
  // Before the first load there is no server value to show, so the checkbox is left out instead of
  // appearing unchecked.
  if (!week) return null;

  const { company_enabled: isOffered, personal_enabled: isWanted } = week;
  const change = async (isOn: boolean) => {
    // Taken before the request, so that the check after the wait refers to the session in which
    // the user clicked.
    const isHere = whileSignedIn(getState);
    setSaving(true);
    setFailed(false);
    try {
      // The session id is read inside `send`, so each repeat uses the id that is in the store at
      // that moment.
      const send = () => homeService.setWeekPreference(getState().auth.sessionId, isOn);
      await repeatUntilKnown({ tag: '[home/week]', send });
    } catch {
      setFailed(true);
    }
    // Loads the setting again even after an error, because the server may have saved the change although the response
    // was lost.
    if (isHere()) await dispatch(loadHomePartAsync('week'));
    // Comes after the reload, so the checkbox stays disabled while the store still holds the old
    // value.
    setSaving(false);
  };
  return (
    <>
      <Checkbox
        label={translator.__('home_settings_week')}
        description={isOffered ? undefined : translator.__('home_settings_week_off_company')}
        disabled={!isOffered || isSaving || !online}
        checked={isOffered && isWanted}
        onChange={({ currentTarget }) => void change(currentTarget.checked)}
      />
      {hasFailed && (
        <Alert color="red" role="alert">
          {translator.__('home_settings_failed')}
        </Alert>
      )}
    </>
  );
}

export function TodayPreferencesTab() {
  const isAllowed = useSelector(selectAppAccessible('home')) === true;
  const [isDaily, setDaily] = useState(isOpenFirstEachDay);
  if (!isAllowed) return null;
  const changeDaily = (isOn: boolean) => {
    setOpenFirstEachDay(isOn, Date.now());
    // Reads the stored value back instead of using `isOn`. If the value could not be stored, the
    // checkbox shows what really applies.
    setDaily(isOpenFirstEachDay());
  };
  return (
    <PreferenceSection title="home_settings_today">
      <Checkbox
        label={translator.__('home_settings_open_daily')}
        checked={isDaily}
        onChange={({ currentTarget }) => changeDaily(currentTarget.checked)}
      />
      <WeekSwitch />
    </PreferenceSection>
  );
}
