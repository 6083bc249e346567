/** The third step: an access terminal is found, registered, pointed at this computer and tried with a real finger. */
import { DirectCablePanel } from './direct-cable-panel';
import { TerminalAddressSetup } from './terminal-address-setup';
import { TerminalConnectionChoice } from './terminal-connection-choice';
import { TerminalCredentialsForm } from './terminal-credentials-form';
import { TerminalFinishChecks } from './terminal-finish-checks';
import { TerminalLiveTest } from './terminal-live-test';
import { TerminalManualProbe } from './terminal-manual-probe';
import { useTerminalSetup } from './use-terminal-setup';

/**
 * The setup is created above the switch, so what it holds survives while the phase components come
 * and go.
 */
export function TerminalStep() {
  const setup = useTerminalSetup();
  const { stage, setStage } = setup;
  // The phase decides which other fields the stage has, so terminal, credentials and error are
  // read only inside their cases. There is no default: a new phase without a case would return
  // undefined.
  switch (stage.phase) {
    case 'connection':
      return <TerminalConnectionChoice onChoose={setup.chooseConnection} />;
    case 'direct':
      return <DirectCablePanel setup={setup} initialError={stage.error} />;
    case 'discover':
      return <TerminalManualProbe setup={setup} />;
    case 'credentials':
      return <TerminalCredentialsForm setup={setup} terminal={stage.terminal} initialError={stage.error} />;
    case 'network':
      return <TerminalAddressSetup setup={setup} terminal={stage.terminal} credentials={stage.credentials} />;
    case 'configure':
      // Spreading the stage carries the terminal over to the live test, and its way back does the
      // same.
      return (
        <TerminalFinishChecks terminal={stage.terminal} onContinue={() => setStage({ ...stage, phase: 'verify' })} />
      );
    case 'verify':
      return <TerminalLiveTest terminal={stage.terminal} onBack={() => setStage({ ...stage, phase: 'configure' })} />;
  }
}
