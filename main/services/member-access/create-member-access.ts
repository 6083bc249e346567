/** Connects everything that writes members on the terminals. */
import type { AccessContext } from '../access/access-context';
import { type AccessSyncReconciler, createAccessSyncReconciler } from './access-sync-reconciler.service';
import { createBranchTerminals, type TerminalServices } from './branch-terminals';
import { createCancelledMemberRemoval } from './cancelled-member';
import { createCredentialRepair } from './credential-repair';
import { createDeviceSync } from './device-sync';
import { createDriftScan } from './drift-scan';
import { createExpiredWindows } from './expired-window';
import { createFingerOwnership } from './finger-ownership';
import { createFormerBranch } from './former-branch';
import { createFormerStaffScan } from './former-staff';
import { createHeldNumbers } from './held-numbers';
import { createKnownNames } from './known-names';
import type { MemberAccess } from './member-access';
import { createMemberEviction } from './member-eviction';
import { createMemberLock } from './member-lock';
import { createMemberRemoval } from './member-removal';
import { createMemberRows } from './member-rows';
import { createMemberSync } from './member-sync';
import { createMemberValidation } from './member-validation';
import { createOutboxPass } from './outbox-pass';
import { createPersonIdentity } from './person-identity';
import { createPersonPlacement } from './person-placement';
import { createPersonWriter } from './person-writer';
import { createRenamedMembers } from './renamed-member';
import { createStaffAccess } from './staff-access';
import { createSyncOutbox } from './sync-outbox';
import { createTerminalCapacity } from './terminal-capacity';
import { createUnlinkedPeople } from './unlinked-people';
import { createQueuedSync } from './withdrawn-window';

export function createMemberAccess(context: AccessContext, services: TerminalServices) {
  const members = createMemberRows(context);
  const heldNumbers = createHeldNumbers(context);
  const knownNames = createKnownNames(context);
  const base = {
    members,
    heldNumbers,
    knownNames,
    identity: createPersonIdentity({ heldNumbers, knownNames, members }),
    terminals: createBranchTerminals(context, services),
    lock: createMemberLock(),
    staff: createStaffAccess(context, { members }),
    outbox: createSyncOutbox(context, { saleAlive: members.saleAlive, kick: (reason) => reconciler.kick(reason) }),
  };

  const removal = createMemberRemoval(context, base);
  const evictFromBranch = createMemberEviction(context, { ...base, removal });
  const capacity = createTerminalCapacity(context, { ...base, registry: services.registry, evictFromBranch });

  const writer = createPersonWriter(context, { ...base, capacity });
  const placePerson = createPersonPlacement(context, { ...base, writer });
  const deviceSync = createDeviceSync(context, { ...base, placePerson });
  const quitarCanceladoUnlocked = createCancelledMemberRemoval(context, base);
  const sync = createMemberSync(context, { ...base, deviceSync, quitarCanceladoUnlocked });
  const renewExpiredWindows = createExpiredWindows(context, { ...base, writer });
  const repair = createCredentialRepair(context, { ...base, sync, renewExpiredWindows });

  const formerStaff = createFormerStaffScan(context, base);
  const formerBranch = createFormerBranch(context, { ...base, deviceSync });
  const renamed = createRenamedMembers({ ...base, writer });
  const syncQueuedMember = createQueuedSync({ ...base, sync, deviceSync, formerBranch, renamed });
  const reconciler: AccessSyncReconciler = createAccessSyncReconciler(context, {
    ...base,
    formerStaff,
    formerBranch,
    capacity,
    scanForStaleMembershipValidity: createDriftScan(context, {
      ...base,
      recognisePeople: createUnlinkedPeople(context, { ...base, formerBranch }),
    }),
    runPass: createOutboxPass(context, { ...base, sync, syncQueuedMember, removal, formerStaff }),
  });

  const forOtherServices: MemberAccess = {
    ...repair,
    resolveStaffAccess: base.staff.resolveStaffAccess,
    syncMemberToDevice: deviceSync.syncMemberToDevice,
    ...createFingerOwnership(base),
    // The store reports what it can't read. Then the present numbers decide.
    holderAt: (deviceId, employeeNo) => heldNumbers.holderAt(deviceId, employeeNo).catch(() => undefined),
    lastMemberAt: (deviceId, employeeNo) => knownNames.lastMemberAt(deviceId, employeeNo).catch(() => undefined),
    enqueue: base.outbox.enqueue,
  };

  return {
    ...forOtherServices,
    syncMemberToAccessControl: sync.syncMemberToAccessControl,
    terminalesDelSocio: sync.terminalesDelSocio,
    removeMemberFromAccessControl: removal.removeMemberFromAccessControl,
    validateMembersInDevices: createMemberValidation(context, { ...base, repair }),
    leerCapacidadDelTerminal: capacity.leerCapacidadDelTerminal,
    noteFormerName: renamed.noteFormerName,
    outbox: base.outbox,
    reconciler,
  };
}

export type MemberAccessServices = ReturnType<typeof createMemberAccess>;
