export type HttpRequest = {
  readonly url: string;
  /** "GET" when absent. */
  readonly method?: string;
  /** Names in any case; of two that differ only in that, the later one counts. */
  readonly headers?: Readonly<Record<string, string>>;
  /** Needs a "content-type" among the headers: phones refuse to send it without one. */
  readonly body?: string;
};

/** How long a reply may take, in milliseconds. */
export type HttpLimits = {
  /** The longest wait while a piece of a body is sent, for the headers, and for each piece to come. */
  readonly silence: number;
  /** From the headers to the end of the body. */
  readonly body?: number;
  /** From sending the request to the end of the body. */
  readonly total?: number;
};

/** The status and headers of a reply whose body may still be on its way. Read it, or close it. */
export interface HttpReply {
  readonly status: number;
  /** Often empty: HTTP/2 has none. */
  readonly statusText: string;
  header(name: string): string | null;
  text(): Promise<string>;
  /** Null when the body has more characters than this; the rest of it is then not loaded. */
  textUpTo(maxLength: number): Promise<string | null>;
  /** Ends the exchange, for a reply whose body is of no use. */
  close(): void;
}

export interface Http {
  /**
   * Gives every reply, whatever its status. Where none comes, or its body breaks off, the promise
   * rejects: with an error named "AbortError" when a time limit has passed, and otherwise with the
   * type error "Network request failed".
   */
  send(request: HttpRequest, limits: HttpLimits): Promise<HttpReply>;
}
