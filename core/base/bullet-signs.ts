/** Signs that stand for a list item where nothing else does; two are of symbol fonts. */
export const BULLET_SIGNS = '\uf0b7\uf0a7•◦▪‣∙●○■–-'
