/** Where the program can be downloaded by hand: a setting of the installation, which the main process writes into the page. */
const address = document.querySelector<HTMLMetaElement>('meta[name="nubo-download-page"]')?.content;

/** Null where the installation names none. */
export const DOWNLOAD_PAGE = address && URL.canParse(address) ? { url: address, site: new URL(address).host } : null;
