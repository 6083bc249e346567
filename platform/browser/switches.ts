/** The command line of the browser that shows the window. */

const ALWAYS = [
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
  // A reception screen in the background must go on: its timers watch doors, prices and the sync.
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
  '--deny-permission-prompts',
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
  /** Addresses that the page asks for data; one in the local network needs the browser's leave. */
  dataOrigins: readonly string[];
  isRoot: boolean;
  /** Lets a test tool join over a port of this computer. */
  openForTests: boolean;
}

/** This computer, or an address that only a local network knows. */
export function isLocalAddress(address: string): boolean {
  const host = URL.parse(address)?.hostname.replace(/^\[|\]$/g, '') ?? '';
  return (
    host === 'localhost' ||
    host.endsWith('.localhost') ||
    host.endsWith('.local') ||
    /^(127|10|169\.254|192\.168|172\.(1[6-9]|2\d|3[01]))\./.test(host) ||
    /^(::1$|f[cd]|fe80:)/.test(host)
  );
}

/** An empty page in the program's colour: a plain blank one would open an ordinary browser window. */
export function placeholderPage(look: Pick<BrowserLook, 'title' | 'backgroundColor'>): string {
  const title = look.title.replaceAll('<', '');
  return `data:text/html,${encodeURIComponent(`<title>${title}</title><body style="background:${look.backgroundColor}">`)}`;
}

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
    `--app=${placeholderPage(choices.look)}`,
  ];
}
