/** The script that runs in the window before the page. */
export {};
