import type { IncomingMessage, ServerResponse } from 'node:http'
import { answerCall } from './http'
import { createService, type Service } from './index'
import { localOptions } from './local'

// A change of the service's code starts it anew: who was signed in stays so.
const kept = globalThis as { practiceService?: Service }
const service = createService(localOptions)
for (const { accessToken, signIn, expiresAt } of kept.practiceService?.world.signIns.tokens() ?? []) {
  service.world.signIns.restore(accessToken, signIn, expiresAt)
}
kept.practiceService = service

export function answer(request: IncomingMessage, response: ServerResponse, next: () => void) {
  if (service.handles(request.url)) void answerCall(service, request, response)
  else next()
}
