package com.pelnora.quorvel12;

import java.util.function.Consumer;

/** What reaches the application from outside. The page asks once what it was started with; it is sent what comes later. */
final class Inbox<Item> {

    private final Consumer<Item> send;
    private Item first;
    private boolean hasBeenAsked;

    Inbox(Consumer<Item> send) {
        this.send = send;
    }

    synchronized void receive(Item item) {
        if (hasBeenAsked) send.accept(item);
        else first = item;
    }

    /** Null when nothing waits; nothing is given twice. */
    synchronized Item takeFirst() {
        Item item = first;
        first = null;
        hasBeenAsked = true;
        return item;
    }
}
