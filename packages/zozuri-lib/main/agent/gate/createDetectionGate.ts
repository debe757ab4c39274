/*
 * Turns the agent's updates into toasts that offer a recording, and handles the user's answer.
 * `handleAgentUpdate` stores the update in the shared `context` and lets `callEnd` look at it.
 * Then `evaluateGate` asks `suppression` whether a toast is allowed and compares the confidence
 * with the thresholds. `open` shows the toast, whose timer leads to `endToast`. The flags in
 * `state` remember between updates what was offered and decided. `promptForMeeting` shows the same
 * toast for a scheduled meeting without passing through `evaluateGate`.
 */
import { isWithin } from '../../../../../common/isWithin';
import { CALL_SIGNAL_CHANNELS, zozuriChannels } from '../../../../../common/zozuri/zozuriChannels';
import { normalizeAgentUpdate } from '../callSignal';
import type { AutoCaptureMode, DetectionGate, ManagerContext } from '../managerContext';
import { firstLaunchCooldownEnd } from './firstLaunch';
import {
  findCallEvidence,
  HIGH_CONFIDENCE,
  isAudioActive,
  isSocketCountOnly,
  LOW_CONFIDENCE,
  lowConfidenceDetails,
  newCallEdge,
  OPEN_CONFIDENCE,
  summarizeAgentUpdate,
} from './gateRules';

/**
 * This many low updates in a row end a call for the gate. The confidences 40, 40, 40, 41, 40 are
 * counted as 1, 2, 3, 0, 1, so a short dip doesn't lead to a second toast.
 */
const LOW_UPDATES_TO_RESET = 4;
const IDLE_UPDATES_FOR_BASELINE = 2;
const BASELINE_TIMEOUT_MS = 60_000;
const STARTUP_GRACE_MS = 15_000;
/**
 * Makes the timer fire when the grace period is surely over. Otherwise, `suppression` could block
 * that evaluation too.
 */
const AFTER_GRACE_MS = 250;
const RESUME_SUPPRESSION_MS = 15_000;
const DISMISS_COOLDOWN_MS = 45_000;
const TOAST_LIFE_MS = 600_000;
const AUTO_TOAST_LIFE_MS = 15_000;
const PROMPT_SPAN_MS = 900_000;
const LONGEST_PROMPT_SPAN_MS = 10_800_000;
const PROMPT_KEPT_MS = 600_000;

/** Decides when to ask the user whether to record a detected call. Asks only once for each call. */
export function createDetectionGate(context: ManagerContext): DetectionGate {
  const { log } = context;
  // Returned as part of the gate, so its fields may change, but the object must not be replaced.
  // `gateShown` means that the current signal was already handled, `callActive` blocks a second
  // toast for the same call, and `awaitDrop` blocks until the confidence is no longer high or a
  // new call is recognized.
  const state = {
    isLoggedIn: false,
    gateShown: false,
    callActive: false,
    awaitDrop: false,
    lowCount: 0,
    promptedUntil: 0,
    decidedAt: 0,
    lastMatchedApp: '',
  };
  /** What the program that detects calls has reported since its last start. */
  let agent = { startedAt: 0, firstUpdateAt: 0, idleUpdates: 0, hasBaseline: false };
  let graceTimer: NodeJS.Timeout | undefined;
  let resumeTimer: NodeJS.Timeout | undefined;
  let wasDismissed = false;
  let dismissedAt = 0;
  // Until this time, low updates don't close the toast, because a scheduled meeting is offered
  // before there is a call to detect.
  let keepToastUntil = 0;
  let lastChangeKey = '';
  let cooldownEnd = firstLaunchCooldownEnd(context.platform);
  if (cooldownEnd) {
    const bypass = 'dedicated in-call signals bypass';
    log('log', `[zozuri] Windows first-launch detected — gate suppressed for 30s (${bypass})`);
  }

  const isHigh = () => context.current.confidence >= HIGH_CONFIDENCE;

  function reset() {
    state.gateShown = false;
    state.callActive = false;
    state.awaitDrop = false;
    state.lowCount = 0;
  }

  // The gate stays closed until there are two inactive updates in a row or clear evidence of a
  // call. Without such evidence, the states inactive, inCall, inactive, inactive are counted as 1,
  // 0, 1, 2, so only the last one is enough. After the timeout, this only logs why the gate is
  // still closed.
  function updateBaseline() {
    const { current } = context;
    agent.idleUpdates = current.state === 'inactive' ? agent.idleUpdates + 1 : 0;
    const isIdle = agent.idleUpdates >= IDLE_UPDATES_FOR_BASELINE;
    const why = isIdle ? `${agent.idleUpdates} consecutive inactive observations` : findCallEvidence(current);
    if (why) {
      agent.hasBaseline = true;
      log('log', `[zozuri] agent baseline established (${why})`);
    } else if (Date.now() - agent.firstUpdateAt >= BASELINE_TIMEOUT_MS) {
      const seen = `state=${current.state}, dedicatedInCall=${current.signals.dedicatedInCall}, confidence=${current.confidence}`;
      const missing = 'agent baseline timeout reached but no unambiguous in-call evidence';
      log('log', `[zozuri] ${missing} (${seen}) — gate remains suppressed`);
    }
  }

  function logUpdate() {
    const { current } = context;
    const { confidence, matchedApp, signals, diagnostics, version } = current;
    const summary = { state: current.state, confidence, matchedApp: matchedApp || null };
    log('debug', '[zozuri][detection]', {
      ...summary,
      tier: diagnostics.tier || '?',
      version: version || '?',
      signals,
    });
    // The debug log above gets each update, the messages below appear only when the summary has
    // changed.
    const key = summarizeAgentUpdate(current);
    if (key === lastChangeKey) return;
    lastChangeKey = key;
    if (!isHigh()) log('warn', `[zozuri][low-confidence] ${lowConfidenceDetails(current)}`);
    const flags = `mic=${signals.micActive} dedicated=${signals.dedicatedInCall}`;
    log('log', `[zozuri] update: ${current.state} confidence=${confidence} ${flags} app=${matchedApp || 'none'}`);
  }

  function handleAgentUpdate(payload: unknown) {
    const current = normalizeAgentUpdate(payload);
    const previous = context.current;
    // Both must be set before the steps below, because `isHigh`, `suppression` and `evaluateGate`
    // read `context.current`.
    context.previous = previous;
    context.current = current;
    const isFirst = agent.firstUpdateAt === 0;
    if (isFirst) agent.firstUpdateAt = current.ts;
    // Comes before the evaluation, so the update that completes the baseline can already open the
    // gate.
    if (!agent.hasBaseline) updateBaseline();
    logUpdate();
    const isCall = current.state === 'inCall' || current.state === 'likelyCall' || isHigh();
    if (isCall && current.matchedApp) state.lastMatchedApp = current.matchedApp.toLowerCase();

    if (context.surface.isOpen()) context.callEnd.trackEvidence(current);
    // A restarted agent may not have detected the running call yet. So its first update must not count as the end of
    // the call.
    if (!isFirst) context.callEnd.evaluateCallEnd(previous, current);

    // Someone who goes straight from one call to the next would otherwise not be asked, because
    // the confidence may stay high in between. This must precede `evaluateGate`, which can then
    // open for the same update.
    if (state.awaitDrop && !context.surface.isOpen() && isHigh()) {
      const edge = newCallEdge(previous, current, wasDismissed);
      if (edge) {
        const clearing = 'clearing awaitingConfidenceDrop so gate can reopen';
        log('log', `[zozuri] new-call edge detected while gate blocked (${edge}) — ${clearing}`);
        state.awaitDrop = false;
        state.callActive = false;
      }
    }
    evaluateGate(current.confidence);
    context.emit('update', current);
    context.sendToMain(CALL_SIGNAL_CHANNELS.UPDATE, current);
  }

  /** Returns the reason why no toast may be shown now. Null when a toast may be shown. */
  function suppression(confidence: number): string | null {
    // The first reason that applies is returned. The order also has an effect, because
    // `endsCooldown` changes the cooldown and is reached only after the resume and grace checks.
    if (resumeTimer) return 'system recently resumed from sleep';
    const graceLeft = agent.startedAt + STARTUP_GRACE_MS - Date.now();
    if (graceLeft > 0) {
      // One timer serves all updates of the grace period. It is needed because a call that was
      // already reported may bring no further update.
      graceTimer ??= setTimeout(endGrace, graceLeft + AFTER_GRACE_MS);
      return `startup grace period (${Math.ceil(graceLeft / 1000)}s remaining)`;
    }
    if (cooldownEnd && !endsCooldown(confidence)) return 'Windows post-install first-launch cooldown';
    if (!state.isLoggedIn) return 'user not logged in';
    return agent.hasBaseline ? null : 'agent has not established idle baseline yet';
  }

  function endGrace() {
    // Cleared before the evaluation, so that `suppression` can set a new timer if the agent was
    // restarted and its grace period began again.
    graceTimer = undefined;
    const { confidence } = context.current;
    log('log', `[zozuri][gate] startup grace ended — re-evaluating gate (confidence=${confidence})`);
    evaluateGate(confidence);
  }

  // Also clears the cooldown when it ends, so its message is logged once and later updates skip
  // this check.
  function endsCooldown(confidence: number): boolean {
    const { signals, matchedApp } = context.current;
    if (Date.now() >= cooldownEnd) log('log', '[zozuri][gate] post-install cooldown expired — gate now active');
    else if (signals.dedicatedInCall && confidence >= HIGH_CONFIDENCE) {
      const call = `app=${matchedApp || '?'}, confidence=${confidence}`;
      log('log', `[zozuri][gate] post-install cooldown bypassed — dedicated in-call signal (${call})`);
    } else return false;
    cooldownEnd = 0;
    return true;
  }

  function evaluateGate(confidence: number) {
    // One update below high is enough here, unlike for `lowCount`. This comes before the
    // suppression check, so a call that ends while toasts are suppressed still makes way for the
    // next one.
    if (confidence < HIGH_CONFIDENCE && state.awaitDrop) {
      log('log', '[zozuri] awaiting-confidence-drop cleared — gate ready for next call');
      state.awaitDrop = false;
      state.callActive = false;
      wasDismissed = false;
    }
    const why = suppression(confidence);
    if (why) {
      log('debug', `[zozuri][gate] suppressed — ${why}`);
      return;
    }

    const { current, surface, toast } = context;
    const { signals, diagnostics } = current;
    const dismissCooldown = isWithin(DISMISS_COOLDOWN_MS, dismissedAt);
    const { gateShown, awaitDrop, callActive } = state;
    log(
      'debug',
      `[zozuri][gate] confidence=${confidence} state=${current.state} gateShown=${gateShown}`,
      `panelOpen=${surface.isOpen()} toastActive=${toast.isOpen()} dismissCooldown=${dismissCooldown}`,
      `awaitDrop=${awaitDrop} callActive=${callActive}`,
    );
    context.emit('gate-debug', { confidence, gateShown, mediaSessionActive: signals.mediaSessionActive });

    // Such an update counts neither as a call nor as silence. It can't open the gate, and the
    // count of low updates starts again.
    if (isSocketCountOnly(current)) {
      state.lowCount = 0;
      const flags = `mic=${signals.micActive} output=${signals.outputSessionActive} builtInMic=${diagnostics.builtInMicRunning}`;
      const more = `callAppAudio=${diagnostics.callAppAudioActive} dedicatedInCall=${signals.dedicatedInCall}`;
      const tier = 'tier 2e media-rising without audio I/O';
      log('debug', `[zozuri][gate] suppressed — ${tier} (${flags} ${more} — socket-count-only, no real call)`);
      return;
    }
    if (confidence <= LOW_CONFIDENCE) {
      countLowUpdate();
      return;
    }
    state.lowCount = 0;
    // Between the low and the open threshold, the gate keeps its state. Only the count of low
    // updates has started again.
    if (confidence < OPEN_CONFIDENCE) return;
    const isBlocked = dismissCooldown || awaitDrop || callActive;
    if (!gateShown) {
      if (!isBlocked) open('gate OPENING', Date.now() < state.promptedUntil);
    } else if (!surface.isOpen() && !toast.state.autoCloseTimer && !toast.isOpen()) {
      log('log', '[zozuri] gate re-arming (panel not open, no toast active)');
      // With neither toast nor panel, the flag is out of date. If `open` has handled this call,
      // `callActive` is set as well and still blocks a second toast. An offer from
      // `promptForMeeting` doesn't set it, so a toast may follow here.
      state.gateShown = false;
      if (!isBlocked) open('gate OPENING (same-poll after re-arm)', false);
    }
  }

  // Marks the call as handled even when the toast is skipped, so that its next updates don't try
  // again.
  function open(opening: string, wasPrompted: boolean) {
    state.gateShown = true;
    state.callActive = true;
    if (wasPrompted) log('log', `[zozuri] ${opening} but this meeting was already prompted for -> skipping toast`);
    else if (context.surface.isOpen()) log('log', `[zozuri] ${opening} but panel already open -> skipping toast`);
    else {
      log('log', `[zozuri] ${opening} -> showing notification`);
      showZozuriNotification();
    }
  }

  // The count goes on beyond the limit, but `gateShown` is false after the first reset. So
  // `gateResetFallback` runs once for each time that the gate was shown.
  function countLowUpdate() {
    state.lowCount += 1;
    if (state.lowCount < LOW_UPDATES_TO_RESET) return;
    const wasShown = state.gateShown;
    if (wasShown) log('log', `[zozuri] gate RESETTING (confidence <= 40, count=${state.lowCount})`);
    state.gateShown = false;
    state.callActive = false;
    if (Date.now() >= keepToastUntil) context.toast.closeZozuriNotification();
    if (wasShown) context.callEnd.gateResetFallback();
  }

  function showZozuriNotification() {
    log('log', '[zozuri] showZozuriNotification called');
    const mode = context.autoCaptureMode();
    if (mode === 'off') {
      log('log', '[zozuri] auto-capture mode=off — suppressing detection toast');
      // Lets the gate treat the call as decided. If the mode is turned on during the same call, no
      // toast appears while the confidence stays high.
      state.gateShown = false;
      state.awaitDrop = isHigh();
      return;
    }
    const autoCloseMs = mode === 'auto' ? AUTO_TOAST_LIFE_MS : TOAST_LIFE_MS;
    const { toast } = context;
    toast.open({ autoCloseMs, mode });
    wasDismissed = false;
    toast.state.autoCloseTimer = setTimeout(() => endToast(mode, autoCloseMs), autoCloseMs);
  }

  /**
   * Called when the user hasn't responded to the toast. In mode "auto", a capture starts if the call still seems to be
   * running.
   */
  function endToast(mode: AutoCaptureMode, life: number) {
    log('log', `[zozuri] auto-close timer fired (mode=${mode} after ${life} ms)`);
    context.toast.closeZozuriNotification();
    // The timer may still fire after the user has dismissed the toast. Then no capture may start.
    if (!wasDismissed) {
      // Both signs must be missing before the call counts as gone. Active audio is enough to keep
      // it, even when the confidence is no longer high.
      if (!isHigh() && !isAudioActive(context.current)) {
        const decayed = `signal decayed (confidence=${context.current.confidence})`;
        log('log', `[zozuri] toast auto-close: ${decayed} — false positive, resetting gate`);
        reset();
        // The user may join a scheduled meeting late. Its call must then still be recorded automatically.
        if (mode === 'auto') state.promptedUntil = 0;
        // The user may have turned off automatic captures while the toast was open, so this checks the setting again.
      } else if (mode === 'auto' && context.autoCaptureMode() === 'auto') {
        log('log', '[zozuri] toast auto-close: auto-capture mode=auto — opening panel');
        context.capture.triggerZozuriCapture({ inactive: true, force: true });
      } else {
        const ignored = 'treating the ignored toast as dismissed (capture stays opt-in)';
        log('log', `[zozuri] toast auto-close: signal still active — ${ignored}`);
        dismissToast();
      }
    }
    // With an open panel, `gateShown` stays set. Otherwise it is cleared, and a second toast for
    // the same call is prevented by `callActive` or `awaitDrop`.
    if (context.surface.isOpen()) return;
    log('log', '[zozuri] panel did not open after toast auto-close, resetting gate');
    state.gateShown = false;
    state.lowCount = 0;
  }

  context.listen(zozuriChannels.toastClicked, () => {
    keepToastUntil = 0;
    log('log', '[zozuri] toast window clicked by user, opening panel immediately');
    context.capture.startCapture();
  });

  // Also used for an ignored toast. `awaitDrop` blocks while the confidence stays high, and
  // `dismissedAt` blocks for 45 s even if the confidence drops and rises again in that time.
  function dismissToast() {
    keepToastUntil = 0;
    log('log', '[zozuri] toast dismissed by user (cross button), panel will NOT open');
    wasDismissed = true;
    dismissedAt = Date.now();
    state.gateShown = false;
    state.awaitDrop = isHigh();
    context.toast.closeZozuriNotification();
    context.emit('toast:dismissed');
  }
  context.listen(zozuriChannels.toastDismissed, () => {
    dismissToast();
    // Not set for an ignored toast. The user may still want notes of the next scheduled meeting.
    state.decidedAt = dismissedAt;
  });

  return {
    handleAgentUpdate,
    state,
    handleSystemResume() {
      log('log', `[zozuri] system resumed from sleep — suppressing gate for ${RESUME_SUPPRESSION_MS}ms`);
      // A second resume starts the 15 s anew. Nothing is evaluated when they end, so a toast has
      // to wait for the next update.
      clearTimeout(resumeTimer);
      resumeTimer = setTimeout(() => {
        resumeTimer = undefined;
        log('log', '[zozuri] resume suppression lifted — gate active');
      }, RESUME_SUPPRESSION_MS);
    },
    setLoggedIn(isLoggedIn) {
      log('log', `[zozuri] setLoggedIn: ${isLoggedIn}`);
      const hasLeft = state.isLoggedIn && !isLoggedIn;
      state.isLoggedIn = isLoggedIn;
      // Only the change from logged in to logged out needs the steps below. A login or a repeated
      // call ends here.
      if (!hasLeft) return;
      context.toast.closeZozuriNotification();
      context.capture.stopZozuriCapture({ reason: 'logout' });
      context.surface.allowNextClose();
      context.surface.close();
      reset();
      wasDismissed = false;
    },
    promptForMeeting({ suppressDetectionMs = PROMPT_SPAN_MS } = {}) {
      const isBusy = context.capture.state.stats.active || context.surface.isOpen();
      // The user has joined the call early and already decided not to record it. A call that has been running for longer
      // is probably not this meeting.
      const isDeclined = state.awaitDrop && isWithin(PROMPT_SPAN_MS, state.decidedAt);
      if (!state.isLoggedIn || isBusy || isDeclined || context.autoCaptureMode() === 'off') return false;
      // Negative values and those that aren't finite numbers become 0, so the detected call gets
      // its own toast. A huge value such as 1e12 is cut to 3 hours.
      const span = Number.isFinite(suppressDetectionMs) ? Math.max(0, Number(suppressDetectionMs)) : 0;
      state.promptedUntil = Date.now() + Math.min(span, LONGEST_PROMPT_SPAN_MS);
      keepToastUntil = Date.now() + PROMPT_KEPT_MS;
      // Set here because this path skips `open`. It keeps `evaluateGate` from opening another
      // toast while this one is shown.
      state.gateShown = true;
      log('log', '[zozuri] host prompt for a scheduled meeting — showing the toast');
      showZozuriNotification();
      return true;
    },
    offerCallAgain: reset,
    agentStarts() {
      // The flags in `state` are kept, so a restart during a call doesn't by itself lead to a
      // second offer. With `firstUpdateAt` at 0, the next update counts as the first one.
      agent = { startedAt: Date.now(), firstUpdateAt: 0, idleUpdates: 0, hasBaseline: false };
    },
    stop() {
      clearTimeout(graceTimer);
      clearTimeout(resumeTimer);
    },
  };
}
