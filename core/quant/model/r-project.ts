/** Where R and its packages are had from. */
export const R_PROJECT = 'https://cran.r-project.org/'
