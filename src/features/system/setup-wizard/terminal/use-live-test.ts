/** Waits a minute for an access at the terminal, while the main process measures its link. */
import { useEffect, useState } from 'react';
import { onBridgeEvent } from '@/common/bridge-events';
import { answerOf } from '@/features/access-control/public/bridge-answer';
import type { LinkStabilityReport } from '@main/bridge/types/terminal-network.types';
import {
  accumulateTestEvidence,
  type BacklogDiagnosis,
  backlogOf,
  diagnoseEventBacklog,
  judgeTestEvent,
  NO_EVIDENCE,
} from './judge-test-event';

const LIVE_TEST_SECONDS = 60;

type LiveTestState =
  | { result: 'waiting'; secondsLeft: number }
  | { result: 'success' | 'stale'; backlogMs: number }
  | { result: 'timeout'; diagnosis: BacklogDiagnosis };

const STARTING: LiveTestState = { result: 'waiting', secondsLeft: LIVE_TEST_SECONDS };
const WHEN_THROWN = { log: '[TerminalSetup] link watch:' };

/**
 * Runs one attempt as soon as it is mounted. Its outcome stays in state until retry puts it back
 * to waiting.
 */
export function useLiveTest(terminalIp: string) {
  // Kept over retries: a finger of an earlier attempt that arrives late is evidence of a slow link.
  const [iniciadaEn] = useState(Date.now);
  const [state, setState] = useState(STARTING);
  const [linkReport, setLinkReport] = useState<LinkStabilityReport | null>(null);
  const isWaiting = state.result === 'waiting';

  // Runs while the test waits. The first result or the timeout flips isWaiting, and the cleanup
  // then ends the timer, the listener and the link watch; retry flips it back and starts them
  // anew.
  useEffect(() => {
    if (!isWaiting) return undefined;
    const bridge = window.api!.accessControl;
    void answerOf(() => bridge.startLinkWatch({ ip: terminalIp }), WHEN_THROWN);

    // Local to one run of the effect, so a retry starts without the evidence of the attempt
    // before.
    let evidence = NO_EVIDENCE;
    const stopListening = onBridgeEvent('access-control:raw-event', (event) => {
      evidence = accumulateTestEvidence(evidence, event, terminalIp);
      const result = judgeTestEvent(event, terminalIp, { iniciadaEn, ahora: Date.now() });
      // An event without a result leaves the test waiting, though it has already been added to the
      // evidence.
      if (result) setState({ result, backlogMs: backlogOf(event) });
    });

    const countdown = setInterval(() => {
      const diagnosis = diagnoseEventBacklog(evidence);
      setState((current) => {
        // A tick that comes just after a result must not overwrite it.
        if (current.result !== 'waiting') return current;
        const secondsLeft = current.secondsLeft - 1;
        // The count goes from 60 down to 1; the sixtieth tick would leave 0 and ends the wait
        // instead.
        return secondsLeft > 0 ? { result: 'waiting', secondsLeft } : { result: 'timeout', diagnosis };
      });
    }, 1000);

    return () => {
      clearInterval(countdown);
      stopListening();
      // The report comes after the state has changed, so linkReport is still null when a result
      // first shows, and stays so if the answer fails.
      void answerOf(() => bridge.stopLinkWatch(), WHEN_THROWN).then(
        (answer) => answer.success && setLinkReport(answer.data),
      );
    };
  }, [isWaiting, terminalIp, iniciadaEn]);

  function retry() {
    setLinkReport(null);
    setState(STARTING);
  }

  return { state, linkReport, retry };
}
