// qinfang-relay: see docs/relay-protocol.md.
#include "peers/relay/Relay.h"

#include <csignal>
#include <getopt.h>
#include <iostream>

namespace {
int run(int argc, char **argv)
{
    std::string ip = "127.0.0.1";
    peers::Ports ports;
    int parent = 0;
    const option options[] = {{"ip", required_argument, nullptr, 'i'},
                              {"port", required_argument, nullptr, 'p'},
                              {"parent", required_argument, nullptr, 'P'},
                              {}};
    for (int option; (option = ::getopt_long(argc, argv, "", options, nullptr)) != -1;) {
        switch (option) {
        case 'i': ip = optarg; break;
        case 'p': ports = peers::portsIn(optarg); break;
        case 'P': parent = std::stoi(optarg); break;
        default:
            std::cerr << "qinfang-relay [--ip A] [--port N or N-M] [--parent PID]\n"
                         "Passes the keys played in one live room from each app to the others.\n"
                         "Of several ports it takes a free one; 0, the default, is any; \"ready PORT\" tells which.\n"
                         "With --parent it ends when PID, which must have started it, does.\n";
            return 2;
        }
    }
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGTERM);
    sigaddset(&ends, SIGINT);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr); // before there are threads: they inherit it
    peers::Relay relay(ip, ports);
    std::cout << "ready " << relay.port() << std::endl;
    const timespec second{1, 0};
    while (::sigtimedwait(&ends, nullptr, &second) < 0 && (!parent || ::getppid() == parent)) {
    }
    return 0;
}
}

int main(int argc, char **argv)
{
    try {
        return run(argc, argv);
    } catch (const std::exception &e) {
        std::cerr << "qinfang-relay: " << e.what() << "\n";
        return 1;
    }
}
