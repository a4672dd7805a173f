/*
 * Passes changes to `api` as JSON; without a body, `JSON.stringify` gives undefined, so none is
 * sent.
 */
import { type ApiOptions, api } from '../../../core/request/api'

/** Tells the stories service something. */
export const send = <Answer = unknown>(
  method: 'POST' | 'PUT' | 'PATCH' | 'DELETE',
  path: string,
  body?: unknown,
  options?: ApiOptions,
): Promise<Answer> => api(path, { method, body: JSON.stringify(body) }, options)

export const storyPath = (id: string) => `/stories/${encodeURIComponent(id)}`
