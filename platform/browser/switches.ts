/** The command line of the browser that shows the window. */
import { BlockList, isIP } from 'node:net';

const ALWAYS = [
  // No address bubble over links, no find bar, and only the editing entries in a context menu.
  '--force-app-mode',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-search-engine-choice-screen',
  '--hide-crash-restore-bubble',
  '--disable-infobars',
  '--disable-sync',
  '--disable-extensions',
  '--disable-default-apps',
  '--disable-component-extensions-with-background-pages',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-domain-reliability',
  '--disable-client-side-phishing-detection',
  '--no-pings',
  '--disable-breakpad',
  '--disable-hang-monitor',
  '--disable-prompt-on-repost',
  '--no-service-autorun',
  // A reception screen in the background must keep running: its timers watch doors, prices and the sync.
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
  '--deny-permission-prompts',
  // A driven page records stack traces, and without this the first one parses the whole start script again.
  '--js-flags=--no-enable-lazy-source-positions',
  '--disable-pinch',
  '--autoplay-policy=no-user-gesture-required',
  '--password-store=basic',
  '--edge-skip-compat-layer-relaunch',
];

const FEATURES_OFF = [
  'Translate',
  'HttpsUpgrades',
  'MediaRouter',
  'DialMediaRouteProvider',
  'GlobalMediaControls',
  'OptimizationHints',
  'LensOverlay',
  // A button in the PDF viewer that uploads the document to an outside account.
  'PdfSaveToDrive',
  'AimEnabled',
  'AutofillServerCommunication',
  'NetworkTimeServiceQuerying',
  'CalculateNativeWinOcclusion',
  'BlockOriginHeaderModificationOnRedirect',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AutoDeElevate',
  'msForceBrowserSignIn',
];

export interface BrowserLook {
  width: number;
  height: number;
  title: string;
  backgroundColor: string;
}

export interface SwitchChoices {
  profile: string;
  look: BrowserLook;
  language: string;
  /** Origins that the page fetches data from; one in the local network needs the browser's permission. */
  dataOrigins: readonly string[];
  isRoot: boolean;
  /** Opens a local debugging port for a test tool. */
  openForTests: boolean;
}

const LOCAL_NETWORKS = new BlockList();
for (const [network, prefix] of [
  ['127.0.0.0', 8],
  ['10.0.0.0', 8],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
  ['169.254.0.0', 16],
] as const)
  LOCAL_NETWORKS.addSubnet(network, prefix, 'ipv4');
for (const [network, prefix] of [
  ['::1', 128],
  ['fc00::', 7],
  ['fe80::', 10],
] as const)
  LOCAL_NETWORKS.addSubnet(network, prefix, 'ipv6');

/** This computer, or an address that only a local network knows. */
export function isLocalAddress(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const host = new URL(address).hostname.replace(/^\[|\]$/g, '');
  const version = isIP(host);
  if (version !== 0) return LOCAL_NETWORKS.check(host, version === 4 ? 'ipv4' : 'ipv6');
  return host === 'localhost' || host.endsWith('.localhost') || host.endsWith('.local');
}

/** How long the browser may take to answer; after that it never will. */
export const ANSWER_LIMIT_MS = 20_000;
export const NOT_ALLOWED =
  'El navegador de este equipo no deja que Nubo Desk lo controle. Pide a quien administra el equipo que permita la depuración remota (directiva RemoteDebuggingAllowed).';

/** An empty page in the program's colour: a plain blank one would open an ordinary browser window. */
export function emptyPage({ title, backgroundColor }: Pick<BrowserLook, 'title' | 'backgroundColor'>, content = '') {
  const html = `<title>${title.replaceAll('<', '')}</title><body style="background:${backgroundColor}">${content}`;
  return `data:text/html;charset=utf-8,${encodeURIComponent(html)}`;
}

/** Where a policy keeps the program from controlling the browser, the first page stays and shows this notice. */
const LATE_NOTICE = `<p>${NOT_ALLOWED}<style>
p{font:18px system-ui;margin:20vh auto;max-width:36em;opacity:0;animation:show 0s ${ANSWER_LIMIT_MS}ms forwards}
@keyframes show{to{opacity:1}}</style>`;

const asRoot = (isRoot: boolean) => (isRoot ? ['--no-sandbox', '--test-type'] : []);

/** A second start on the same profile: the running browser takes it over and opens a private window. */
export function privateWindowSwitches(choices: Pick<SwitchChoices, 'profile' | 'isRoot' | 'language'>, page: string) {
  return [
    `--user-data-dir=${choices.profile}`,
    `--lang=${choices.language}`,
    '--no-first-run',
    // The second name is Edge's.
    '--incognito',
    '--inprivate',
    ...asRoot(choices.isRoot),
    `--app=${page}`,
  ];
}

export function browserSwitches(choices: SwitchChoices): string[] {
  const featuresOff = [...FEATURES_OFF];
  if (choices.dataOrigins.some(isLocalAddress)) featuresOff.push('LocalNetworkAccessChecks');
  return [
    '--remote-debugging-pipe',
    `--user-data-dir=${choices.profile}`,
    `--window-size=${choices.look.width},${choices.look.height}`,
    `--lang=${choices.language}`,
    ...ALWAYS,
    `--disable-features=${featuresOff.join(',')}`,
    ...asRoot(choices.isRoot),
    ...(choices.openForTests ? ['--remote-debugging-port=0'] : []),
    `--app=${emptyPage(choices.look, LATE_NOTICE)}`,
  ];
}
