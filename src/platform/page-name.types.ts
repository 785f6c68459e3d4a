export interface PageName {
  /** Names the page after its screen. Browsers keep and sync the names of the pages one was on. */
  set(name: string): void;
  /** A page is printed under this name. Gives the function that ends it. */
  print(name: string): () => void;
}
