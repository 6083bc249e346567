/** What the upload of a fingerprint needs from the other access services. */
import type { NumberHolders } from '../door/access-member';
import type { TerminalSignals } from '../door/terminal-signals';
import type { IsapiClients } from '../isapi/isapi-client';
import type { FingerOwnership } from '../member-access/finger-ownership';
import type { MemberAccess } from '../member-access/member-access';
import type { TerminalRegistry } from '../terminals/terminal-registry';

/**
 * Each consumer picks its own part of this: the reachability check takes `clients` and `signals`,
 * the terminal upload `clients` and `memberAccess`.
 */
export interface UploadCollaborators {
  registry: Pick<TerminalRegistry, 'list'>;
  clients: Pick<IsapiClients, 'clientFor' | 'probe'>;
  signals: Pick<TerminalSignals, 'consultar'>;
  /**
   * The `keyof` parts follow their interfaces, so a member added there becomes required here too.
   */
  memberAccess: Pick<MemberAccess, keyof FingerOwnership | 'syncMemberToDevice' | keyof NumberHolders | 'enqueue'>;
}
