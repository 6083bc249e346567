/** The methods of `window.api`, as data: the channel of each, its parameters, and whether a role preview must stop it. */
import { IPC_CHANNELS } from './channels';

/**
 * `writes` has no question mark on purpose of use: an entry that leaves it out doesn't compile, so
 * a new method can't be added without deciding. Decide by the effect of the call, not by its name.
 * In the list below `readCapacity`, `testConnection`, `validateMembersSync` and `printPreview`
 * sound harmless and are `true`, while `db.connect`, `db.updateToken` and `startLinkWatch` sound
 * active and are `false`. The flag alone refuses nothing: the preview lock turns down a call only
 * when its channel was handed to `addWriteChannel` and a role label is set.
 */
interface ApiMethodConfig {
  /**
   * The preview lock knows channels, not methods, so this string is what a refusal hangs on. Two
   * methods that share a channel would share its mark: if one is a write, the other is refused in
   * a preview too, whatever its own `writes` says. The raw bridge asks the same lock, so calling a
   * marked channel there, past `window.api`, gets the same refusal. The lock has no way to unmark
   * a channel. The type takes any string; the entries use the `IPC_CHANNELS` constants, so a
   * misspelt name fails to compile.
   */
  channel: string;
  /** True when the method must not run while the desk is shown as another role. */
  writes: boolean;
  /**
   * Parameter names in the order of the call, left out when the method takes none, as in
   * `listSources`. A trailing question mark is part of the string and marks an argument that may
   * be omitted: `['memberId', 'fingerprint', 'fingerPrintID?']` stands for two required arguments
   * and a third optional one. Optional names come last, as they would in a function signature.
   * These are plain strings, so the type checks neither spelling nor order. The `readonly` is
   * needed: `as const` below turns the arrays into readonly tuples, which can't be assigned to a
   * mutable `string[]`.
   */
  params?: readonly string[];
  description?: string;
}

/**
 * Groups follow the subject as the page sees it, not the grouping of the channel constants. `user`
 * takes its channel from `IPC_CHANNELS.AUTH`, `db` from `IPC_CHANNELS.DB.POWERSYNC`, and
 * `accessControl` and `fingerprint` also sit under `IPC_CHANNELS.DB`. One name therefore can't be
 * worked out from the other, and moving a constant to another group needs no change of namespace.
 */
export interface ApiNamespaceConfig {
  /**
   * Has to be unique in the list, which the type doesn't check: two entries with the same name
   * compile. Method names need to be unique only inside their namespace. `getStatus` exists in
   * `fingerprint`, `db` and `nowPlaying`, and `getConfig` in `workstation` and `nowPlaying`, so a
   * method is identified by both names together. Renaming a namespace changes what the page has to
   * call, even though its channels stay the same.
   */
  namespace: string;
  /**
   * Required here, while a method may do without one. It names what the methods share, which
   * matters most for mixed groups such as `system`, where elevation, updates and the window theme
   * sit side by side.
   */
  description: string;
  /**
   * The key is the method's name, and the compiler rejects the same key twice in one literal. It
   * need not resemble the channel constant: `startEventServer` goes to `EVENT_SERVER_START` and
   * `runElevated` to `ELEVATION.RUN`. A key can thus be renamed without touching the channel, but
   * code in the page that calls the old name has to change with it.
   */
  methods: Readonly<Record<string, ApiMethodConfig>>;
}

/**
 * `as const` keeps the exact names, flags and parameter tuples in the type, and `satisfies` checks
 * the shape without widening it. With a plain `: readonly ApiNamespaceConfig[]` annotation,
 * `namespace` would be just `string` and the method keys of `accessControl` any string, so no type
 * derived from the list could tell `openDoor` from a typo. Both work at compile time only: nothing
 * here is frozen when the program runs. `exposeBridge` passes the list to `buildApi` with the same
 * lock that it gives to the raw bridge.
 */
export const API_NAMESPACES = [
  {
    namespace: 'accessControl',
    description: 'Access terminals as devices, members on the terminals, the event listener and the door',
    methods: {
      addDevice: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.ADD_DEVICE, writes: true, params: ['deviceData'] },
      listDevices: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.LIST_DEVICES, writes: false, params: ['branchId?'] },
      getDevice: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.GET_DEVICE, writes: false, params: ['deviceId'] },
      updateDevice: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.UPDATE_DEVICE,
        writes: true,
        params: ['deviceId', 'updates'],
      },
      deleteDevice: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.DELETE_DEVICE, writes: true, params: ['deviceId'] },
      testConnection: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.TEST_CONNECTION, writes: true, params: ['deviceId'] },
      readCapacity: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.READ_CAPACITY, writes: true, params: ['deviceId'] },
      memberTerminals: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.MEMBER_TERMINALS,
        writes: false,
        params: ['memberId'],
      },
      syncMember: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.SYNC_MEMBER,
        writes: true,
        params: ['memberId', 'options?'],
      },
      syncMemberToDevice: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.SYNC_MEMBER_TO_DEVICE,
        writes: true,
        params: ['memberId', 'deviceId'],
      },
      removeMemberFromDevices: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.REMOVE_MEMBER_FROM_DEVICES,
        writes: true,
        params: ['memberId'],
      },
      validateMembersSync: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.VALIDATE_MEMBERS_SYNC, writes: true },
      enqueueResync: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.ENQUEUE_RESYNC,
        writes: true,
        params: ['memberIds', 'formerName?'],
      },
      getResyncStatus: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.GET_RESYNC_STATUS, writes: false },
      startEventServer: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.EVENT_SERVER_START, writes: true, params: ['port?'] },
      stopEventServer: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.EVENT_SERVER_STOP, writes: true },
      getEventServerStatus: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.EVENT_SERVER_STATUS, writes: false },
      openDoor: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.OPEN_DOOR, writes: true, params: ['args'] },
      grantManualAccess: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.GRANT_MANUAL_ACCESS,
        writes: true,
        params: ['args'],
      },
      grantVisitorAccess: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.GRANT_VISITOR_ACCESS,
        writes: true,
        params: ['args'],
      },
      probeDevice: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.PROBE_DEVICE, writes: false, params: ['params'] },
      discoverDevices: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.DISCOVER_DEVICES, writes: false, params: ['params?'] },
      getNetworkConfig: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.GET_NETWORK_CONFIG,
        writes: false,
        params: ['params'],
      },
      getHostNetworkProfile: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.GET_HOST_NETWORK_PROFILE,
        writes: false,
        params: ['force?'],
      },
      suggestFreeIp: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.SUGGEST_FREE_IP, writes: false, params: ['params'] },
      restoreNicDhcp: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.RESTORE_NIC_DHCP,
        writes: true,
        params: ['interfaceAlias'],
      },
      setNicStaticIp: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.SET_NIC_STATIC_IP, writes: true, params: ['params'] },
      moveDeviceNetwork: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.MOVE_DEVICE_NETWORK,
        writes: true,
        params: ['params'],
      },
      getTerminalStatus: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.GET_TERMINAL_STATUS, writes: false },
      refreshTerminalStatus: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.REFRESH_TERMINAL_STATUS,
        writes: true,
        params: ['params?'],
      },
      restartTerminalLink: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.RESTART_TERMINAL_LINK,
        writes: true,
        params: ['deviceId'],
      },
      sadpProbe: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.SADP_PROBE, writes: false, params: ['windowMs?', 'from?'] },
      provisionTerminalIp: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.PROVISION_TERMINAL_IP,
        writes: true,
        params: ['params?'],
      },
      startLinkWatch: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.START_LINK_WATCH, writes: false, params: ['params'] },
      stopLinkWatch: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.STOP_LINK_WATCH, writes: false },
      recordTerminalTopology: {
        channel: IPC_CHANNELS.DB.ACCESS_CONTROL.RECORD_TERMINAL_TOPOLOGY,
        writes: true,
        params: ['params'],
      },
      getTerminalTopology: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.GET_TERMINAL_TOPOLOGY, writes: false },
      getEventHost: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.GET_EVENT_HOST, writes: false, params: ['deviceId'] },
      setEventHost: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.SET_EVENT_HOST, writes: true, params: ['deviceId'] },
      getDeviceTime: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.GET_DEVICE_TIME, writes: false, params: ['deviceId'] },
      syncDeviceTime: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.SYNC_DEVICE_TIME, writes: true, params: ['deviceId'] },
      rebootDevice: { channel: IPC_CHANNELS.DB.ACCESS_CONTROL.REBOOT_DEVICE, writes: true, params: ['deviceId'] },
    },
  },
  {
    namespace: 'fingerprint',
    description: 'The USB fingerprint reader and its daemon',
    methods: {
      startService: { channel: IPC_CHANNELS.DB.FINGERPRINT.START_SERVICE, writes: true },
      stopService: { channel: IPC_CHANNELS.DB.FINGERPRINT.STOP_SERVICE, writes: true },
      restartService: { channel: IPC_CHANNELS.DB.FINGERPRINT.RESTART_SERVICE, writes: true },
      getStatus: { channel: IPC_CHANNELS.DB.FINGERPRINT.GET_STATUS, writes: false, params: ['refresh?'] },
      capture: { channel: IPC_CHANNELS.DB.FINGERPRINT.CAPTURE, writes: false },
      uploadToDevice: {
        channel: IPC_CHANNELS.DB.FINGERPRINT.UPLOAD_TO_DEVICE,
        writes: true,
        params: ['memberId', 'fingerprint', 'fingerPrintID?'],
      },
      startEnrollment: { channel: IPC_CHANNELS.DB.FINGERPRINT.START_ENROLLMENT, writes: true },
      getEnrollmentStatus: { channel: IPC_CHANNELS.DB.FINGERPRINT.GET_ENROLLMENT_STATUS, writes: false },
      cancelEnrollment: { channel: IPC_CHANNELS.DB.FINGERPRINT.CANCEL_ENROLLMENT, writes: true },
    },
  },
  {
    namespace: 'user',
    description: 'Sign-in against the credential kept on this computer',
    methods: {
      authenticate: { channel: IPC_CHANNELS.AUTH.AUTHENTICATE, writes: false, params: ['email', 'password'] },
    },
  },
  {
    namespace: 'db',
    description: 'The local replica',
    methods: {
      connect: { channel: IPC_CHANNELS.DB.POWERSYNC.CONNECT, writes: false, params: ['token'] },
      disconnect: { channel: IPC_CHANNELS.DB.POWERSYNC.DISCONNECT, writes: false },
      updateToken: { channel: IPC_CHANNELS.DB.POWERSYNC.UPDATE_TOKEN, writes: false, params: ['token'] },
      query: { channel: IPC_CHANNELS.DB.POWERSYNC.QUERY, writes: false, params: ['sql', 'params?'] },
      execute: { channel: IPC_CHANNELS.DB.POWERSYNC.EXECUTE, writes: true, params: ['sql', 'params?'] },
      executeBatch: { channel: IPC_CHANNELS.DB.POWERSYNC.EXECUTE_BATCH, writes: true, params: ['statements'] },
      getStatus: { channel: IPC_CHANNELS.DB.POWERSYNC.GET_STATUS, writes: false },
      watch: { channel: IPC_CHANNELS.DB.POWERSYNC.WATCH, writes: false, params: ['sql', 'params?'] },
      unwatch: { channel: IPC_CHANNELS.DB.POWERSYNC.UNWATCH, writes: false, params: ['watchId'] },
    },
  },
  {
    namespace: 'printer',
    description: 'Thermal tickets',
    methods: {
      getAvailablePrinters: { channel: IPC_CHANNELS.PRINTER.GET_AVAILABLE_PRINTERS, writes: false },
      testPrint: { channel: IPC_CHANNELS.PRINTER.TEST_PRINT, writes: true, params: ['input'] },
      printSaleTicket: { channel: IPC_CHANNELS.PRINTER.PRINT_SALE_TICKET, writes: true, params: ['input'] },
      printPreview: { channel: IPC_CHANNELS.PRINTER.PRINT_PREVIEW, writes: true, params: ['input'] },
      printCashCutTicket: { channel: IPC_CHANNELS.PRINTER.PRINT_CASH_CUT_TICKET, writes: true, params: ['input'] },
      printPayrollReceipt: { channel: IPC_CHANNELS.PRINTER.PRINT_PAYROLL_RECEIPT, writes: true, params: ['input'] },
    },
  },
  {
    namespace: 'workstation',
    description: "This computer's own settings",
    methods: {
      getConfig: { channel: IPC_CHANNELS.WORKSTATION.GET_CONFIG, writes: false },
      updateConfig: { channel: IPC_CHANNELS.WORKSTATION.UPDATE_CONFIG, writes: true, params: ['updates'] },
      updatePrinterConfig: {
        channel: IPC_CHANNELS.WORKSTATION.UPDATE_PRINTER_CONFIG,
        writes: true,
        params: ['params'],
      },
      updateName: { channel: IPC_CHANNELS.WORKSTATION.UPDATE_NAME, writes: true, params: ['name'] },
      getId: { channel: IPC_CHANNELS.WORKSTATION.GET_ID, writes: false },
    },
  },
  {
    namespace: 'onboarding',
    description: 'First-run state of this computer',
    methods: {
      getState: { channel: IPC_CHANNELS.ONBOARDING.GET_STATE, writes: false },
      updateState: { channel: IPC_CHANNELS.ONBOARDING.UPDATE_STATE, writes: true, params: ['updates'] },
      complete: { channel: IPC_CHANNELS.ONBOARDING.COMPLETE, writes: true },
      reset: { channel: IPC_CHANNELS.ONBOARDING.RESET, writes: true },
    },
  },
  {
    namespace: 'system',
    description: 'Elevation, updates, signing window, clock diagnosis, host name, window theme',
    methods: {
      runElevated: { channel: IPC_CHANNELS.SYSTEM.ELEVATION.RUN, writes: true, params: ['params'] },
      getUpdateStatus: { channel: IPC_CHANNELS.SYSTEM.UPDATE.GET_STATUS, writes: false },
      installUpdate: { channel: IPC_CHANNELS.SYSTEM.UPDATE.INSTALL, writes: true, params: ['params'] },
      abrirVentanaDeFirma: { channel: IPC_CHANNELS.SYSTEM.FIRMA.ABRIR_VENTANA, writes: false, params: ['params'] },
      diagnosticarHttps: { channel: IPC_CHANNELS.SYSTEM.RELOJ.DIAGNOSTICAR_HTTPS, writes: false, params: ['params'] },
      nombreDelEquipo: { channel: IPC_CHANNELS.SYSTEM.EQUIPO.NOMBRE, writes: false },
      temaDeVentana: { channel: IPC_CHANNELS.SYSTEM.WINDOW.THEME, writes: false, params: ['params'] },
    },
  },
  {
    namespace: 'health',
    description: 'Snapshot for the diagnostics page',
    methods: {
      getSnapshot: { channel: IPC_CHANNELS.HEALTH.GET_SNAPSHOT, writes: false },
    },
  },
  {
    namespace: 'inventory',
    description: 'Catalogue work that needs the main process',
    methods: {
      downloadProductImage: { channel: IPC_CHANNELS.INVENTORY.DOWNLOAD_PRODUCT_IMAGE, writes: false, params: ['link'] },
    },
  },
  {
    namespace: 'nowPlaying',
    description: 'What this computer plays, for the jukebox',
    methods: {
      getConfig: { channel: IPC_CHANNELS.NOW_PLAYING.GET_CONFIG, writes: false },
      updateConfig: { channel: IPC_CHANNELS.NOW_PLAYING.UPDATE_CONFIG, writes: true, params: ['patch'] },
      listSources: { channel: IPC_CHANNELS.NOW_PLAYING.LIST_SOURCES, writes: false },
      getStatus: { channel: IPC_CHANNELS.NOW_PLAYING.GET_STATUS, writes: false },
    },
  },
] as const satisfies readonly ApiNamespaceConfig[];
