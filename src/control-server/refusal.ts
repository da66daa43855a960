import { CodedError } from '../utils/errors.ts';

/** Why a request is not served; thrown wherever that shows, and answered with its status and code. */
export class Refusal extends CodedError {
  override name = 'Refusal';
  readonly status: number;
  readonly headers: Readonly<Record<string, string>>;

  constructor(status: number, code: string, message: string, headers: Readonly<Record<string, string>> = {}) {
    super(code, message);
    this.status = status;
    this.headers = headers;
  }
}
