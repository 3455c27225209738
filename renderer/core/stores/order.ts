import { defineStore } from 'pinia'
import { $Ajax } from '../api/ajax'
import { newestAnswer } from '../newest-answer'
import { useRootStore } from './root'

const askUnpaid = newestAnswer()

export const useOrderStore = defineStore('order', {
  state: () => ({
    /** One of the newest two orders waits for payment. */
    hasUnpaidOrder: false,
  }),
  actions: {
    /** A failed check leaves things as they were. */
    async checkUnpaidOrder() {
      const counts = askUnpaid()
      const reply = await useRootStore()
        .student()
        .then(({ id }) => $Ajax.GetUserOrders({ pageIndex: 1, pageSize: 2, userId: Number(id), status: 1 }))
        .catch(() => undefined)
      if (reply && counts()) this.hasUnpaidOrder = Boolean(reply.data.list?.length)
    },
  },
})
